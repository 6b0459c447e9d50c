import type { LeagueTier } from '#/ui/rules/leagues'

export const leagueTierKey = (tier: LeagueTier) => `league.tier.${tier}` as const

/** A background: a gradient for the highest tier. */
export const tierColor = (tier: LeagueTier): string => `var(--kv-metal-${tier})`
