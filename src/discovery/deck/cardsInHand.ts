import { cardsLeft } from '#/rewards/cardsLeft'
import { useWalletStore } from '#/rewards/walletStore'

type Wallet = Parameters<typeof cardsLeft>[0]

/** Cards that may still be decided: the server's count, less what was spent since it came. */
export function cardsInHand(wallet: Wallet): number {
  const { quota, used, gold, unlimited } = wallet
  if (gold || unlimited || !quota || quota.unlimited) return cardsLeft(wallet)
  return Math.max(0, (quota.remaining ?? 0) - Math.max(0, used - quota.used))
}

export const useCardsInHand = (): number => useWalletStore(cardsInHand)
