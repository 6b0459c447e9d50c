import { seatsFor } from '#/games/platform/gameCatalogue'
import { fnv1a } from '#/lib/fnv1a'
import type { Person } from '#/people/person'
import type { MonthChampion, RankPeriod, RankStanding } from '../rankingBoard'
import { jalaliMonthOf, monthKey, shiftMonth } from './periods'

/** One more than the most wins that a simulated player has, by the seats at a table. */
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

/** More wins first, then fewer games; who is equal in both keeps their place. */
const byWins = (a: Tally, b: Tally) => b.wins - a.wins || a.played - b.played

function tallies(people: readonly Person[], game: string, key: string, cap: number): Tally[] {
  return people
    .map((person) => {
      const chance = fnv1a(`${person.id}:${game}:${key}`)
      const wins = chance % cap
      return { person, wins, played: wins + (Math.floor(chance / 256) % Math.max(2, cap - 2)) + 1 }
    })
    .sort(byWins)
}

/** The board as it stood before today's games. */
export function boardBeforeToday(rows: readonly Tally[], game: string, key: string): Tally[] {
  const most = Math.max(4, Math.round((rows[0]?.wins ?? 8) / 8))
  return rows
    .map(({ person, wins, played }) => ({ person, wins: Math.max(0, wins - (fnv1a(`${person.id}:${game}:${key}:today`) % most)), played }))
    .sort(byWins)
}

/** A board of the sample people for as long as there is no server to ask: the same for a whole period, on every phone. */
export function simulatedBoard(people: readonly Person[], game: string, period: RankPeriod, key: string): RankStanding[] {
  const rows = tallies(people, game, key, winsCap(game, period))
  const before = boardBeforeToday(rows, game, key).filter(({ wins }) => wins > 0)
  const ranks = new Map(before.map(({ person }, place) => [person.id, place + 1]))
  return rows.map((row) => ({ ...row, prev: ranks.get(row.person.id) ?? null }))
}

/** Where somebody with so many wins stands on a board. */
export const rankOf = (wins: number, rows: readonly { wins: number }[]): number => 1 + rows.filter((row) => row.wins > wins).length

/** Who won a game's last months among the sample people, the latest first. */
export const simulatedMonths = (people: readonly Person[], game: string, now: number, n = 6): MonthChampion[] =>
  people.length === 0
    ? []
    : Array.from({ length: n }, (_, back) => {
        const month = shiftMonth(jalaliMonthOf(now), -1 - back)
        const key = monthKey(month)
        const podium = tallies(people, game, key, winsCap(game, 'month')).slice(0, 3)
        const [{ person, wins }] = podium as [Tally]
        return { key, jy: month.y, jm: month.m, champion: person, wins, podium }
      })

/** How many of these months each champion has won, by their ids. */
export function championCounts(months: readonly MonthChampion[]): Map<number, number> {
  const counts = new Map<number, number>()
  for (const { champion } of months) counts.set(champion.id, (counts.get(champion.id) ?? 0) + 1)
  return counts
}
