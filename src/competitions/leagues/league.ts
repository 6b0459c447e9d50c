import { GROUP_SIZE, LEAGUE_TIERS, type LeagueTier, PROMOTE, RELEGATE } from '#/core/rules/leagues'
import { gameOf } from '#/games/platform/games'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import type { Person } from '#/people/person'
import { parseUser } from '../parseUser'
import { type LeagueKey, leagueSeasonAt } from './seasons'

/** The user's results in one season. */
export interface LeagueRow {
  seasonId: string
  game: LeagueKey
  tier: LeagueTier
  points: number
  played: number
  joinedAt: number
  /** The server's days on which the user played, as `YYYY-MM-DD`. */
  days: string[]
}

/** The result of a finished season. */
export interface LeagueSettlement {
  seasonId: string
  game: LeagueKey
  rank: number
  from: LeagueTier
  to: LeagueTier
  gems: number
  goldDays: number
  at: number
  /** Whether the user has seen it. */
  seen: boolean
}

export interface LeagueGroupRow {
  /** −1 for the user's own row in a league that exists only on the phone. */
  userId: number
  person: Person | null
  points: number
  played: number
  /** Decides between otherwise equal rows. */
  at: number
}

/** Number of promoted players, relegated players, and all players. */
export interface LeagueCut {
  promote: number
  relegate: number
  size: number
}
export const DEFAULT_CUT: LeagueCut = { promote: PROMOTE, relegate: RELEGATE, size: GROUP_SIZE }

/** The server's data of one league. */
export interface ServerLeague {
  game: LeagueKey
  cut: LeagueCut
  row: LeagueRow
  group: LeagueGroupRow[]
  settlement: (LeagueSettlement & { id: string }) | null
}

/** A league that this version doesn't know counts as the highest, so that nobody seems to be relegated. */
const tierOf = (value: unknown): LeagueTier =>
  LEAGUE_TIERS.find((tier) => tier === value) ?? (value == null ? 'bronze' : LEAGUE_TIERS.at(-1)!)

function settlementFromWire(value: unknown, game: LeagueKey): ServerLeague['settlement'] {
  const settlement = fieldsOf(value)
  const at = numberOf(settlement.at)
  if (settlement.id == null || at === null) return null
  return {
    id: String(settlement.id),
    seasonId: leagueSeasonAt(game, at - DAY),
    game,
    rank: numberOf(settlement.rank) ?? 0,
    from: tierOf(settlement.from),
    to: tierOf(settlement.to),
    gems: numberOf(settlement.gems) ?? 0,
    goldDays: numberOf(settlement.gold_days) ?? 0,
    at,
    seen: settlement.seen === true,
  }
}

function groupRowOf(value: unknown): LeagueGroupRow[] {
  const row = fieldsOf(value)
  const person = parseUser(row.user)
  if (!person) return []
  return [{ userId: person.id, person, points: numberOf(row.points) ?? 0, played: numberOf(row.played) ?? 0, at: numberOf(row.rank) ?? 0 }]
}

/** Null if the value isn't a league, or this version doesn't know it. */
export function leagueFromWire(value: unknown): ServerLeague | null {
  const league = fieldsOf(value)
  const joinedAt = numberOf(fieldsOf(league.season).starts_at)
  const game = gameOf(textOf(league.game))?.league
  if (!game || joinedAt === null) return null
  const [me, cut] = [fieldsOf(league.me), fieldsOf(league.cut)]
  return {
    game,
    cut: {
      promote: numberOf(cut.promote) ?? DEFAULT_CUT.promote,
      relegate: numberOf(cut.relegate) ?? DEFAULT_CUT.relegate,
      size: numberOf(cut.size) ?? DEFAULT_CUT.size,
    },
    row: {
      seasonId: leagueSeasonAt(game, joinedAt),
      game,
      tier: tierOf(league.tier),
      points: numberOf(me.points) ?? 0,
      played: numberOf(me.played) ?? 0,
      joinedAt,
      days: optionalList<string>(me.days, 'string'),
    },
    group: optionalList(league.group, 'object').flatMap(groupRowOf),
    settlement: settlementFromWire(league.settlement, game),
  }
}
