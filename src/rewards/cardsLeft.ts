import { BATCH_CARDS, useWalletStore } from './walletStore'

type Cards = Pick<ReturnType<typeof useWalletStore.getState>, 'unlimited' | 'gold' | 'quota' | 'extra' | 'used' | 'refillAt'>

/** Discovery cards left in today's batch. */
export function cardsLeft({ unlimited, gold, quota, extra, used }: Cards): number {
  if (unlimited || gold || quota?.unlimited) return BATCH_CARDS
  return Math.max(0, quota ? (quota.remaining ?? 0) : BATCH_CARDS + extra - used)
}

export const useCardsLeft = (): number => useWalletStore(cardsLeft)

/** When the next batch comes; null while there is no limit. */
export function cardRefillAt({ gold, quota, refillAt }: Cards): number | null {
  if (gold || quota?.unlimited) return null
  return quota ? quota.resets_at : refillAt
}

export const useCardRefillAt = (): number | null => useWalletStore(cardRefillAt)

export const msLeft = (until: number | null, now = Date.now()): number => Math.max(0, (until ?? 0) - now)
