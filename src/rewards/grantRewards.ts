import { countsHere } from '#/core/net/withoutAccount'
import { useProgressStore } from './level/progressStore'
import type { Reward, RewardKind } from './reward'
import { useWalletStore } from './walletStore'

type Grant = (reward: Reward) => unknown

const amountOf = ({ amount = 0 }: Reward) => amount

const GRANTS: Partial<Record<RewardKind, Grant>> = {
  coin: (reward) => useWalletStore.getState().addCoins(amountOf(reward)),
  gem: (reward) => useWalletStore.getState().addDiamonds(amountOf(reward)),
  xp: (reward) => useProgressStore.getState().addXp(amountOf(reward)),
  boost: (reward) => useWalletStore.getState().startBoost(amountOf(reward)),
  goldDays: (reward) => useWalletStore.getState().extendGold(amountOf(reward)),
}

/** Says how a kind is granted whose store stands above this one: chests (`box`) and discount codes (`promo`). */
export const provideGrant = (kind: 'box' | 'promo', grant: Grant): void => {
  GRANTS[kind] = grant
}

/**
 * Puts rewards into the person's hands on this device, where nobody has an account. An account's balances are the server's: what that grants
 * comes with its reply (`applyWalletSnapshot`), and what it never hears of would be gone with the next one.
 */
export function grantRewards(rewards: readonly Reward[]): void {
  if (!countsHere()) return
  for (const reward of rewards) GRANTS[reward.kind]?.(reward)
}

export const useGrantRewards = (): typeof grantRewards => grantRewards
