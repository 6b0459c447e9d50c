import { clamp } from '#/lib/clamp'

/** The gemstones for the levels: ten levels each, and the last one has no end. Their names are the texts `level.tier.<id>`. */
export const TIERS = ['emerald', 'turquoise', 'lapis', 'amethyst', 'rose', 'agate', 'gold', 'ruby', 'galaxy'] as const

export const TIER_SPAN = 10

/** From 1 to 9. */
export const tierOf = (level: number): number => clamp(Math.ceil(level / TIER_SPAN), 1, TIERS.length)

/** The first level of the next tier; null in the last one. */
export function nextTierLevel(level: number): number | null {
  const tier = tierOf(level)
  return tier < TIERS.length ? tier * TIER_SPAN + 1 : null
}
