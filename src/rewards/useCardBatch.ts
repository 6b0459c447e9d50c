import { useEffect } from 'react'
import { useNow } from '#/core/clock/useNow'
import { MINUTE } from '#/lib/time'
import { BATCH_CARDS } from './cardQuota'
import { cardRefillAt, cardsLeft } from './cardsLeft'
import { useWalletStore } from './walletStore'

interface CardBatch {
  /** The cards are unlimited. */
  isFree: boolean
  left: number
  /** Including cards from videos and packs. */
  size: number
  /** Time until the next batch, once this one is used up. */
  refillMinutes: number | null
}

/** The current batch of discovery cards, with the server's limit. */
export function useCardBatch(): CardBatch {
  const wallet = useWalletStore()
  const { unlimited, gold, quota, extra, roll } = wallet
  const isFree = unlimited || gold || !!quota?.unlimited
  const left = cardsLeft(wallet)
  const refillAt = isFree ? null : cardRefillAt(wallet)

  const now = useNow(refillAt !== null && MINUTE, refillAt)
  const isOver = refillAt !== null && refillAt <= now
  useEffect(() => {
    if (isOver) roll()
  }, [isOver, roll])

  return {
    isFree,
    left,
    size: Math.max(1, (quota?.limit ?? BATCH_CARDS) + extra),
    refillMinutes: left === 0 && refillAt !== null ? Math.max(1, Math.ceil((refillAt - now) / MINUTE)) : null,
  }
}
