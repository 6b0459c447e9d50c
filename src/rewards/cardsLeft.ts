import { BATCH_CARDS, useWalletStore } from './walletStore'

type Cards = Pick<ReturnType<typeof useWalletStore.getState>, 'unlimited' | 'gold' | 'quota' | 'extra' | 'used'>

/** Discovery cards left in today's batch. */
export function cardsLeft({ unlimited, gold, quota, extra, used }: Cards): number {
  if (unlimited || gold || quota?.unlimited) return BATCH_CARDS
  return Math.max(0, quota ? (quota.remaining ?? 0) : BATCH_CARDS + extra - used)
}

export const useCardsLeft = (): number => useWalletStore(cardsLeft)
