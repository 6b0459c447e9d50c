import { sampleNumber } from '#/core/net/request/sampleIds'
import { seatsFor } from '#/games/platform/gameCatalogue'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { fnv1a } from '#/lib/fnv1a'
import type { Person } from '#/people/person'
import type { MonthChampion, RankingBoard, RankPeriod, RankStanding } from '../rankingBoard'
import { jalaliMonthOf, monthKey, periodKey, samePeriod, shiftMonth } from './periods'
import { NO_PRIZES } from './prizes'

/** Upper limits of a simulated player's wins (exclusive), by number of players at a table. */
const CAPS = {
  two: { week: 16, month: 64, all: 420 },
  four: { week: 9, month: 34, all: 220 },
} as const

export const winsCap = (game: string, period: RankPeriod): number => CAPS[seatsFor(game) > 2 ? 'four' : 'two'][period]

export interface Tally {
  person: Person
  wins: number
  played: number
}

/** More wins first, then fewer matches. Equal players keep their order. */
const byWins = (a: Tally, b: Tally) => b.wins - a.wins || a.played - b.played

function simulateTallies(people: readonly Person[], game: string, key: string, cap: number): Tally[] {
  return people
    .map((person) => {
      const chance = fnv1a(`${sampleNumber(person.id)}:${game}:${key}`)
      const wins = chance % cap
      return { person, wins, played: wins + (Math.floor(chance / 256) % Math.max(2, cap - 2)) + 1 }
    })
    .sort(byWins)
}

/** The leaderboard before today's matches. */
export function boardBeforeToday(rows: readonly Tally[], game: string, key: string): Tally[] {
  const most = Math.max(4, Math.round((rows[0]?.wins ?? 8) / 8))
  return rows
    .map(({ person, wins, played }) => ({
      person,
      wins: Math.max(0, wins - (fnv1a(`${sampleNumber(person.id)}:${game}:${key}:today`) % most)),
      played,
    }))
    .sort(byWins)
}

/** A leaderboard of the sample users for signed-out users. It stays the same for a whole period, on every phone. */
export function simulatedBoard(people: readonly Person[], game: string, period: RankPeriod, key: string): RankStanding[] {
  const rows = simulateTallies(people, game, key, winsCap(game, period))
  const before = boardBeforeToday(rows, game, key).filter(({ wins }) => wins > 0)
  const ranks = new Map(before.map(({ person }, place) => [person.id, place + 1]))
  return rows.map((row) => ({ ...row, prev: ranks.get(row.person.id) ?? null }))
}

/** The rank of a user with this number of wins. */
export const rankOf = (wins: number, rows: readonly { wins: number }[]): number => 1 + rows.filter((row) => row.wins > wins).length

/**
 * The current leaderboard for a user without an account, as the server would send it. `today` is the start of the server's day. There are
 * no prizes, because nobody would pay them.
 */
export function localRanking(
  people: readonly Person[],
  history: readonly GameHistoryRow[],
  game: string,
  period: RankPeriod,
  today: number,
): RankingBoard {
  const key = periodKey(period, today)
  const rows = simulatedBoard(people, game, period, key)
  const games = history.filter((match) => match.game === game && samePeriod(period, match.at, today))
  const won = games.filter(({ outcome }) => outcome === 'win')
  const earlier = won.filter(({ at }) => at < today).length
  const prev = earlier > 0 ? rankOf(earlier, boardBeforeToday(rows, game, key)) : null
  const me = { rank: rankOf(won.length, rows), wins: won.length, played: games.length, prev }
  return { key, endsAt: null, since: null, rows, me, prize: NO_PRIZES, monthsWon: 0 }
}

/** A game's simulated winners of the last months, the latest first. */
export const simulatedMonths = (people: readonly Person[], game: string, now: number, n = 6): MonthChampion[] =>
  people.length === 0
    ? []
    : Array.from({ length: n }, (_, back) => {
        const month = shiftMonth(jalaliMonthOf(now), -1 - back)
        const key = monthKey(month)
        const podium = simulateTallies(people, game, key, winsCap(game, 'month')).slice(0, 3)
        const [{ person, wins }] = podium as [Tally]
        return { key, jy: month.y, jm: month.m, champion: person, wins, podium }
      })

/** Number of months that each champion has won, by user id. */
export function championCounts(months: readonly MonthChampion[]): Map<number, number> {
  const counts = new Map<number, number>()
  for (const { champion } of months) counts.set(champion.id, (counts.get(champion.id) ?? 0) + 1)
  return counts
}
