import { serverIsoDay } from '#/core/clock/serverDay'
import { type Season, seasonOf } from '#/core/rules/leagues'
import type { GameDescription } from '#/games/platform/game'
import { gameOf } from '#/games/platform/games'
import { DAY } from '#/lib/time'

export type LeagueKey = NonNullable<GameDescription['league']>
export const leagueKey = (game: string): LeagueKey => gameOf(game)?.league ?? 'monch'

/** The league week that contains a time. */
export const leagueSeason = (game: string, at: number): Season => seasonOf(game === 'quiz' ? 'quiz' : 'monch2', at)

const HALF_DAY_MS = 43_200_000
/**
 * The id of the season that began at this time on the server. Half a day is added, because the server's weeks may begin some hours earlier.
 */
export const leagueSeasonAt = (game: string, at: number): string => leagueSeason(game, at + HALF_DAY_MS).id

export const leagueDayKey = serverIsoDay

/** Length of the streak of consecutive days that ends with this day, which counts even if it isn't in the list. */
export function dayStreak(days: readonly string[], day: string): number {
  const isPlayed = (back: number) => days.includes(leagueDayKey(Date.parse(day) - back * DAY))
  let streak = 1
  while (isPlayed(streak)) streak++
  return streak
}
