/*
 * Turns untyped replies about leaderboards, prizes, awards and past months into typed values. The
 * readers share small helpers, which take the wire's snake_case fields and fill in missing counts
 * with 0. The board and month readers also drop entries whose person can't be parsed. A board
 * without a list of rows makes its reader throw, while a missing count or text is just filled in.
 */
import { fieldsOf, listOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { Person } from '#/people/person'
import { parseUser } from './parseUser'

export type RankPeriod = 'week' | 'month' | 'all'

/** One row of a leaderboard. */
export interface RankStanding {
  person: Person
  wins: number
  played: number
  /** The rank at the start of the comparison; null if there was none, undefined if there is no comparison. */
  prev?: number | null
}

export interface RankPrizeBand {
  from: number
  to: number
  diamonds: number
  goldDays: number
  coins: number
}

export interface PrizeTable {
  bands: RankPrizeBand[]
  /** The last rank with a prize; 0 without prizes. */
  paidTo: number
  floor: number
  /** For everyone else who has played at least this many matches. */
  tail: { minPlayed: number; coins: number }
}

export interface RankingBoard {
  key: string
  /** Null for the all-time leaderboard. */
  endsAt: number | null
  /**
   * Decides whether ranks are compared at all: when it is null, neither the rows nor `me` carry a
   * `prev`.
   */
  since: number | null
  /** Best first. */
  rows: RankStanding[]
  /** The user's own place; null if there is none. */
  me: { rank: number | null; wins: number; played: number; prev?: number | null }
  prize: PrizeTable
  monthsWon: number
}

/** The user's prize of a finished period. */
export interface RankAward {
  period: string
  game: string
  rank: number
  wins: number
  played: number
  diamonds: number
  goldDays: number
  coins: number
  /**
   * True only if the reply holds exactly `true`; a 1 or a text counts as unpaid.
   */
  paid: boolean
  at: number
}

export interface MonthChampion {
  /** `m:<year>-<month>` in the Jalali calendar. */
  key: string
  jy: number
  jm: number
  champion: Person
  wins: number
  podium?: { person: Person; wins: number; played: number }[]
}

/**
 * Fits only where missing and zero may mean the same. A rank that can be absent, as in `me`, goes
 * through numberOf instead and stays null.
 */
const readCount = (value: unknown) => numberOf(value) ?? 0
const readRows = (value: unknown) => optionalList(value, 'object').map(fieldsOf)

function prizeFromWire(value: unknown): PrizeTable {
  const prize = fieldsOf(value)
  const tail = fieldsOf(prize.tail)
  return {
    bands: readRows(prize.bands).map(({ from, to, diamonds, gold_days, coins }) => ({
      from: readCount(from),
      to: readCount(to),
      diamonds: readCount(diamonds),
      goldDays: readCount(gold_days),
      coins: readCount(coins),
    })),
    paidTo: readCount(prize.paid_to),
    floor: readCount(prize.floor),
    tail: { minPlayed: readCount(tail.min_played), coins: readCount(tail.coins) },
  }
}

export function rankingFromWire(value: unknown): RankingBoard {
  const board = fieldsOf(value)
  // Checked before the rows are read, so that a malformed reply fails instead of passing for an
  // empty board.
  if (!listOf(board.data, 'object')) throw new Error('the reply holds no board')
  const me = fieldsOf(board.me)
  const since = numberOf(board.since)
  // Without a comparison the key is left out, even if the server sent a rank. With one, a missing
  // rank becomes null, so callers can tell the two cases apart.
  const previousRank = (prev: unknown) => (since === null ? {} : { prev: numberOf(prev) })
  return {
    key: textOf(board.key) ?? '',
    endsAt: numberOf(board.ends_at),
    since,
    rows: readRows(board.data).flatMap(({ user, wins, played, prev }) => {
      const person = parseUser(user)
      // An unreadable person costs just this row. The rows after it move up one index and keep the
      // server's order.
      return person ? [{ person, wins: readCount(wins), played: readCount(played), ...previousRank(prev) }] : []
    }),
    me: { rank: numberOf(me.rank), wins: readCount(me.wins), played: readCount(me.played), ...previousRank(me.prev) },
    prize: prizeFromWire(board.prize),
    monthsWon: readCount(board.months_won),
  }
}

export const awardsFromWire = (list: unknown[]): RankAward[] =>
  readRows(list).map((award) => ({
    period: textOf(award.period) ?? '',
    game: textOf(award.game) ?? '',
    rank: readCount(award.rank),
    wins: readCount(award.wins),
    played: readCount(award.played),
    diamonds: readCount(award.diamonds),
    goldDays: readCount(award.gold_days),
    coins: readCount(award.coins),
    paid: award.paid === true,
    at: readCount(award.at),
  }))

/** Months without a podium are skipped. */
export const monthsFromWire = (list: unknown[]): MonthChampion[] =>
  readRows(list).flatMap((month) => {
    const podium = readRows(month.podium).flatMap(({ user, wins, played }) => {
      const person = parseUser(user)
      return person ? [{ person, wins: readCount(wins), played: readCount(played) }] : []
    })
    // The order of the reply decides the champion: it is the first entry left after parsing, and
    // its wins become the month's.
    const [first] = podium
    if (!first) return []
    return [
      { key: textOf(month.key) ?? '', jy: readCount(month.jy), jm: readCount(month.jm), champion: first.person, wins: first.wins, podium },
    ]
  })
