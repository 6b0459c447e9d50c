import { BATCH_CARDS, useWalletStore } from './walletStore'

type Cards = Pick<ReturnType<typeof useWalletStore.getState>, 'unlimited' | 'gold' | 'quota' | 'extra' | 'used' | 'refillAt'>

/** Discovery cards left in today's batch. */
export function cardsLeft({ unlimited, gold, quota, extra, used }: Cards): number {
  if (unlimited || gold || quota?.unlimited) return BATCH_CARDS
  // The server's count is as old as the reply that brought it: what was spent since counts too.
  return Math.max(0, quota ? (quota.remaining ?? 0) + quota.used - used : BATCH_CARDS + extra - used)
}

export const useCardsLeft = (): number => useWalletStore(cardsLeft)

/** When the next batch comes; null while there is no limit. */
export function cardRefillAt({ gold, quota, refillAt }: Cards): number | null {
  if (gold || quota?.unlimited) return null
  return quota ? quota.resets_at : refillAt
}

export const useCardRefillAt = (): number | null => useWalletStore(cardRefillAt)
