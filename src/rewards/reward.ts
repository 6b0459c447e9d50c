/** `other`: this version of the app doesn't know the reward. */
export type RewardKind = 'coin' | 'gem' | 'xp' | 'boost' | 'goldDays' | 'box' | 'promo' | 'other'

/** A reward from a mission, the wheel, a chest, an invitation or a birthday. */
export interface Reward {
  kind: RewardKind
  /** Coins, gems, experience, minutes of boost or days of gold. For a box: the factor by which its contents are multiplied. */
  amount?: number
  /** The id of the chest for `box`, the code for `promo`. */
  ref?: string
}

/** The kinds that lists show, in this order. Experience is shown separately. */
const SHOWN: readonly RewardKind[] = ['coin', 'gem', 'box', 'boost', 'goldDays', 'promo']

export const sortRewards = (rewards: readonly Reward[]): Reward[] => SHOWN.flatMap((shown) => rewards.filter(({ kind }) => kind === shown))

/** How many coins a gem counts for in prices. Exchanging one brings less: `GEM_TO_COIN`. */
export const GEM_WORTH = 30

/** An approximate value, for sorting lists. */
export function rewardWorth(rewards: readonly Reward[], coinsPerPoint = GEM_WORTH): number {
  const worth = ({ kind, amount = 0 }: Reward) => {
    if (kind === 'coin') return amount / coinsPerPoint
    if (kind === 'gem') return amount
    if (kind === 'box') return 40
    if (kind === 'boost') return amount * 0.5
    return kind === 'goldDays' ? amount * 12 : 0
  }
  return Math.round(rewards.reduce((sum, reward) => sum + worth(reward), 0))
}

/** Merges several lists and adds up equal kinds. Different discount codes stay separate. */
export function mergeRewards(...lists: readonly (readonly Reward[])[]): Reward[] {
  const merged = new Map<string, Reward>()
  for (const reward of lists.flat()) {
    const key = reward.kind === 'promo' ? `promo:${reward.ref}` : reward.kind
    const before = merged.get(key)
    if (!before) merged.set(key, { ...reward })
    else if (before.amount !== undefined && reward.amount !== undefined) before.amount += reward.amount
  }
  const all = [...merged.values()]
  return [...sortRewards(all), ...all.filter(({ kind }) => kind === 'xp')]
}
