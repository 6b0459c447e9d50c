import { useIsMe } from '#/account/ownIdentity'
import { rankLeague, zoneOf } from '#/core/rules/leagues'
import { useHasSession } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { useCompetitions } from '../competitionsStore'
import { DEFAULT_CUT } from './league'
import { leagueField, leagueRowFor, ownLeagueRow } from './leagueActions'
import { useLeagueStore } from './leagueStore'
import { type LeagueKey, leagueSeason } from './seasons'

/** The user's current week in a league, and their group. */
export function useLeague(game: LeagueKey, now: number) {
  const { rows, tier: tiers } = useLeagueStore()
  const { leagues, leagueFields } = useCompetitions()
  const hasAccount = useHasSession()
  const isMe = useIsMe()
  // The group changes at most once per minute.
  const minute = Math.floor(now / MINUTE) * MINUTE
  const season = leagueSeason(game, minute)
  const row = leagueRowFor(rows, tiers, season, game)
  const field = leagueField(season, row.tier, minute, leagueFields)
  const board = rankLeague(hasAccount ? field : [...field, ownLeagueRow(row)])
  const at = board.findIndex(({ userId }) => isMe(userId))
  const cut = leagues?.[game]?.cut ?? DEFAULT_CUT
  return {
    season,
    row,
    /** The first match of the week assigns a group. */
    joined: season.id in rows && (row.played > 0 || at >= 0),
    board,
    /** The user's index in the group; −1 if the group doesn't contain them yet. */
    at,
    cut,
    zone: zoneOf(at + 1, row.tier, cut.size, cut.promote, cut.relegate),
  }
}
export type League = ReturnType<typeof useLeague>
