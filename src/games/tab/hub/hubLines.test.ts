import { expect, test } from 'vitest'
import type { RankingBoard } from '#/competitions/rankingBoard'
import { mergeHistory } from '#/games/platform/historyStore'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { samplePeople } from '#/people/samplePeople'
import { firstNextGames, type NextGame } from '../upcoming/nextGamesStore'
import { rankingLines, winsToPrize } from './rankingLines'
import { tickerLines } from './tickerLines'

const HOUR = 3_600_000

/** A weekly ranking where the user has this rank and number of wins. Ten places are paid, and the last of them has 14 wins. */
const week = (rank: number | null, wins: number, people = 12): RankingBoard => ({
  key: '',
  endsAt: 30 * HOUR,
  since: null,
  monthsWon: 0,
  rows: samplePeople()
    .slice(0, people)
    .map((person, k) => ({ person, wins: 23 - k, played: 30 })),
  me: { rank, wins, played: wins },
  prize: { bands: [], paidTo: 10, floor: 0, tail: { minPlayed: 0, coins: 0 } },
})

test.each([
  [week(17, 12), 3],
  [week(12, 15), 1],
  [week(17, 12, 4), 9],
  [week(10, 14), null],
  [week(null, 0), null],
  [week(17, 12, 0), null],
])('wins needed for a prize: %#', (board, gap) => expect(winsToPrize(board)).toBe(gap))

test('the ranking tile shows who moves up, the user’s rank, and how much of the week is left', () => {
  const formatters = {
    t: ((key: string, values?: object) => [key, ...Object.values(values ?? {})].join(' ')) as never,
    num: String,
    pick: ({ en }: { en: string }) => en,
  }
  const person = samplePeople()[3]!
  const news = [{ id: '1', kind: 'climb' as const, person, to: 2, at: 0 }]
  expect(rankingLines(week(17, 12), news, 0, formatters)).toEqual([
    { text: `rank.tile.up ${person.name}`, personId: person.id },
    { text: 'rank.tile.rank 17' },
    { text: 'rank.tile.gap 3 10' },
    { text: 'rank.tile.days 1' },
  ])
  expect(rankingLines(week(1, 30), [], 29.5 * HOUR, formatters).map(({ text }) => text)).toEqual(['rank.tile.youLead', 'rank.tile.mins 30'])
  expect(rankingLines(week(null, 0), [], 31 * HOUR, formatters)).toEqual([])
})

test.each([
  ['a  a b', 'a b'],
  ['a b a', 'a b'],
  ['a b c a', 'a b c'],
  ['a b', 'a b'],
  ['', ''],
])('the lines of a ticker with «%s»', (lines, shown) => expect(tickerLines(lines.split(' ')).join(' ')).toBe(shown))

test('games in development come first, then those that have received the most coins', () => {
  const games = ['listed 50 3', 'next 0 0', 'listed 50 9', 'listed 80 0', 'listed 10 0', 'idea 99 99'].map((row, id) => {
    const [state, coins, votes] = row.split(' ')
    return { id, state, coins: Number(coins), votes: Number(votes) } as NextGame
  })
  expect(firstNextGames(games).map(({ id }) => id)).toEqual([1, 3, 2, 0])
})

test('the server’s list of games is completed with those that it doesn’t know', () => {
  const game = (at: number) => ({ id: `s${at}`, at }) as GameHistoryRow
  const ids = (local: number[], server: number[] | null) => mergeHistory(local.map(game), server?.map(game) ?? null).map(({ at }) => at)
  expect([ids([9, 5, 2], [6, 5]), ids([9], null), ids([4], [6])]).toEqual([[9, 6, 5], [9], [6]])
  // The phone recorded the same game a moment later than the server.
  expect(mergeHistory([{ ...game(7), id: 's1' }], [{ ...game(6), id: 's1' }])).toHaveLength(1)
  // Played without an account.
  expect(mergeHistory([{ ...game(5), id: '5-0' }], [game(6), game(4)]).map(({ at }) => at)).toEqual([6, 5, 4])
})
