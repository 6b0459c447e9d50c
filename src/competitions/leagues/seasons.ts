import type { GameDescription } from '#/games/platform/game'
import { gameOf } from '#/games/platform/games'
import { type Season, seasonOf } from '#/ui/rules/leagues'

export type LeagueKey = NonNullable<GameDescription['league']>
export const leagueKey = (game: string): LeagueKey => gameOf(game)?.league ?? 'monch'

/** The league's week that holds a time. */
export const leagueSeason = (game: string, at: number): Season => seasonOf(game === 'quiz' ? 'quiz' : 'monch2', at)

const HALF_DAY_MS = 43_200_000
/** The id of the server's season that began at a time: its midnight may lie on either side of this phone's. */
export const leagueSeasonAt = (game: string, at: number): string => leagueSeason(game, at + HALF_DAY_MS).id

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** The local day as `YYYY-MM-DD`. */
export function leagueDayKey(at: number): string {
  const day = new Date(at)
  return `${day.getFullYear()}-${twoDigits(day.getMonth() + 1)}-${twoDigits(day.getDate())}`
}

/** Days in a row that end with this one, which counts whether or not it is in the list. */
export function dayStreak(days: readonly string[], day: string): number {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  const isPlayed = (back: number) => days.includes(leagueDayKey(new Date(year, month - 1, date - back).getTime()))
  let streak = 1
  while (isPlayed(streak)) streak++
  return streak
}
