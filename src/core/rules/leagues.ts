import { serverWeekStart } from '#/core/clock/serverDay'
import { clamp } from '#/lib/clamp'
import { DAY } from '#/lib/time'

export const LEAGUE_TIERS = ['bronze', 'silver', 'gold', 'emerald', 'legend'] as const
export type LeagueTier = (typeof LEAGUE_TIERS)[number]

export const tierIndex = (tier: string): number => (LEAGUE_TIERS as readonly string[]).indexOf(tier)
export const tierUp = (tier: LeagueTier): LeagueTier => LEAGUE_TIERS[Math.min(tierIndex(tier) + 1, LEAGUE_TIERS.length - 1)]!
export const tierDown = (tier: LeagueTier): LeagueTier => LEAGUE_TIERS[Math.max(tierIndex(tier) - 1, 0)]!

/** Players in a group. */
export const GROUP_SIZE = 30
/** The number of places at the top of a group that move up a tier. */
export const PROMOTE = 7
/** The number of places at the bottom of a group that move down a tier. */
export const RELEGATE = 7

export type LeagueZone = 'promote' | 'hold' | 'relegate'

export function zoneOf(rank: number, tier: LeagueTier, size = GROUP_SIZE, promoted = PROMOTE, relegated = RELEGATE): LeagueZone {
  if (rank <= promoted && tier !== 'legend') return 'promote'
  return relegated > 0 && rank > size - relegated && tier !== 'bronze' ? 'relegate' : 'hold'
}

/** The tier of the next season. */
export function nextTier(rank: number, tier: LeagueTier, size?: number, promoted?: number, relegated?: number): LeagueTier {
  const zone = zoneOf(rank, tier, size, promoted, relegated)
  return zone === 'promote' ? tierUp(tier) : zone === 'relegate' ? tierDown(tier) : tier
}

export const LEAGUE_WIN = 30
/** Points for a game that wasn't won. */
export const LEAGUE_PLAY = 10
/** Extra points for each consecutive day with a game, from the second day on. */
export const LEAGUE_STREAK = 5
export const STREAK_CAP = 6

/** `streak`: the number of consecutive days with a game, including the day of this one. */
export const leagueMatchPoints = (won: boolean, streak: number): number =>
  (won ? LEAGUE_WIN : LEAGUE_PLAY) + LEAGUE_STREAK * clamp(streak - 1, 0, STREAK_CAP)

interface LeaguePrize {
  gems: number
  goldDays: number
}
interface LeagueBand {
  from: number
  to: number
  prize: LeaguePrize
}

const createBands = (...prizes: [gems: number, goldDays: number][]): LeagueBand[] =>
  prizes.map(([gems, goldDays], i) => ({ from: [1, 2, 4][i]!, to: [1, 3, 7][i]!, prize: { gems, goldDays } }))

export const LEAGUE_BANDS: Readonly<Record<LeagueTier, readonly LeagueBand[]>> = {
  bronze: createBands([45, 0], [24, 0], [12, 0]),
  silver: createBands([105, 0], [54, 0], [24, 0]),
  gold: createBands([210, 1], [105, 0], [45, 0]),
  emerald: createBands([420, 3], [195, 1], [84, 0]),
  legend: createBands([900, 7], [390, 3], [165, 1]),
}

export const leaguePrizeFor = (tier: LeagueTier, rank: number): LeaguePrize =>
  LEAGUE_BANDS[tier].find(({ from, to }) => from <= rank && rank <= to)?.prize ?? { gems: 0, goldDays: 0 }

/** A week of the league for one game. */
export interface Season {
  id: string
  game: string
  startsAt: number
  endsAt: number
}

export const seasonStart = serverWeekStart

export function seasonOf(game: string, at: number): Season {
  const startsAt = seasonStart(at)
  // The id contains the date in UTC, where it is still Friday.
  return { id: `${game}-${new Date(startsAt).toISOString().slice(0, 10)}`, game, startsAt, endsAt: startsAt + 7 * DAY }
}

/** Sorts a league by points, then by more games, then by the earlier entry. */
export const rankLeague = <Row extends { points: number; played: number; at: number }>(rows: readonly Row[]): Row[] =>
  [...rows].sort((a, b) => b.points - a.points || b.played - a.played || a.at - b.at)
