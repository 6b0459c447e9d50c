import type { LeagueTier } from '#/core/rules/leagues'

export const leagueTierKey = (tier: LeagueTier) => `league.tier.${tier}` as const

/** A CSS background; the highest tier has a gradient. */
export const tierColor = (tier: LeagueTier): string => `var(--kv-metal-${tier})`
