import { BATCH_CARDS } from './cardQuota'
import { useWalletStore } from './walletStore'

type Cards = Pick<ReturnType<typeof useWalletStore.getState>, 'unlimited' | 'gold' | 'quota' | 'extra' | 'used' | 'refillAt'>

/** How many discovery cards are left in the current batch. */
export function cardsLeft({ unlimited, gold, quota, extra, used }: Cards): number {
  if (unlimited || gold || quota?.unlimited) return BATCH_CARDS
  // The server's count is as old as its response, so cards used since then are subtracted.
  return Math.max(0, quota ? (quota.remaining ?? 0) + quota.used - used : BATCH_CARDS + extra - used)
}

/** When the next batch is available; null without a limit. */
export function cardRefillAt({ gold, quota, refillAt }: Cards): number | null {
  if (gold || quota?.unlimited) return null
  return quota ? quota.resets_at : refillAt
}

export const useCardRefillAt = (): number | null => useWalletStore(cardRefillAt)
