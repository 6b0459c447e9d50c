import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import type { Person } from '#/people/person'
import { GROUP_SIZE, LEAGUE_TIERS, type LeagueTier, PROMOTE, RELEGATE } from '#/ui/rules/leagues'
import { readUser } from '../readUser'
import { type LeagueKey, leagueKey, leagueSeasonAt } from './seasons'

/** The person's standing in one season. */
export interface LeagueRow {
  seasonId: string
  game: LeagueKey
  tier: LeagueTier
  points: number
  played: number
  joinedAt: number
  /** The server's days on which they played, as `YYYY-MM-DD`. */
  days: string[]
}

/** A season that is over. */
export interface LeagueSettlement {
  seasonId: string
  game: LeagueKey
  rank: number
  from: LeagueTier
  to: LeagueTier
  gems: number
  goldDays: number
  at: number
  /** The person has been shown it. */
  seen: boolean
}

export interface LeagueGroupRow {
  /** −1 for the person's own row where the phone keeps the league. */
  userId: number
  person: Person | null
  points: number
  played: number
  /** Decides where all else is equal. */
  at: number
}

/** How many go up, how many go down, and how many there are. */
export interface LeagueCut {
  promote: number
  relegate: number
  size: number
}
export const USUAL_CUT: LeagueCut = { promote: PROMOTE, relegate: RELEGATE, size: GROUP_SIZE }

/** What the server says of one league. */
export interface ServerLeague {
  game: LeagueKey
  cut: LeagueCut
  row: LeagueRow
  group: LeagueGroupRow[]
  settlement: (LeagueSettlement & { id: string }) | null
}

const tierOf = (value: unknown): LeagueTier => LEAGUE_TIERS.find((tier) => tier === value) ?? 'bronze'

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
  const person = readUser(row.user)
  if (!person) return []
  return [{ userId: person.id, person, points: numberOf(row.points) ?? 0, played: numberOf(row.played) ?? 0, at: numberOf(row.rank) ?? 0 }]
}

/** Null for what is no league. */
export function leagueFromWire(value: unknown): ServerLeague | null {
  const league = fieldsOf(value)
  const joinedAt = numberOf(fieldsOf(league.season).starts_at)
  if (!textOf(league.game) || joinedAt === null) return null
  const game = leagueKey(String(league.game))
  const [me, cut] = [fieldsOf(league.me), fieldsOf(league.cut)]
  return {
    game,
    cut: {
      promote: numberOf(cut.promote) ?? USUAL_CUT.promote,
      relegate: numberOf(cut.relegate) ?? USUAL_CUT.relegate,
      size: numberOf(cut.size) ?? USUAL_CUT.size,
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
