import type { LeagueTier } from '#/ui/rules/leagues'
import { TOY_ART } from './toys'

/** The trophy of the rankings, and of a cup that has no picture of its own. */
export const TROPHY_ART = TOY_ART.trophy

/** What the first three places win, in their order. */
export const PLACE_CUPS = [TOY_ART.trophy, '/toys/cup-silver.webp', '/toys/cup-bronze.webp'] as const

/** Round the winner's face. */
export const WREATH_ART = '/toys/wreath.webp'

/** By game, or by the kind of a cup. */
export const CUP_GAME_ART: Readonly<Record<string, string | undefined>> = {
  quiz: '/toys/cup-quiz.webp',
  monch2: '/toys/cup-ludo.webp',
}

export const LEAGUE_ART: Readonly<Record<LeagueTier, string | undefined>> = {
  bronze: '/toys/league-bronze.webp',
  silver: '/toys/league-silver.webp',
  gold: '/toys/league-gold.webp',
  emerald: '/toys/league-emerald.webp',
  legend: '/toys/league-legend.webp',
}
