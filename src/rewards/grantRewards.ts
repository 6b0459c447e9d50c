import { hasSession } from '#/core/session/tokens'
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

/**
 * Grants rewards on this device, only without an account. With one, the balances come from the server's responses (`applyWalletSnapshot`),
 * and a local change would be overwritten by the next one.
 */
export function grantRewards(rewards: readonly Reward[]): void {
  if (hasSession()) return
  for (const reward of rewards) GRANTS[reward.kind]?.(reward)
}
