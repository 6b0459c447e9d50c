import type { LeagueTier } from '#/core/rules/leagues'
import { TOY_ART } from './toys'

/** The trophy of the rankings, and of cups without their own picture. */
export const TROPHY_ART = TOY_ART.trophy

/** The cups for the first three places, in order. */
export const PLACE_CUPS = [TOY_ART.trophy, '/toys/cup-silver.webp', '/toys/cup-bronze.webp'] as const

/** The wreath around the winner's photo. */
export const WREATH_ART = '/toys/wreath.webp'

/** By game, or by type of cup. */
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
