import { useEffect } from 'react'
import { useNow } from '#/core/net/useNow'
import { MINUTE } from '#/lib/time'
import { cardRefillAt, cardsLeft } from './cardsLeft'
import { BATCH_CARDS, useWalletStore } from './walletStore'

interface CardBatch {
  /** Nothing is counted. */
  isFree: boolean
  left: number
  /** With the cards that videos and packs have added. */
  size: number
  /** Until the next set, once this one is used up. */
  refillMinutes: number | null
}

/** The current set of discovery cards, by the server's own limit. */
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
