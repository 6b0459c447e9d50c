import { describe, expect, test } from 'vitest'
import { translate } from '#/core/i18n/translate'
import { GAME_CATALOGUE } from '#/games/platform/gameCatalogue'
import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import { samplePeople } from '#/people/samplePeople'
import type { RankAward, RankStanding } from '../rankingBoard'
import { ownStanding } from './ownStanding'
import { type Past, pastPeriods, tallyPeriods } from './pastPeriods'
import { jalaliMonthStart, periodEnd, periodKey, periodLabel, RANK_PERIODS, rankWeekStart, serverPeriodKey, shiftMonth } from './periods'
import { bandFor, prizeRule, prizeTable } from './prizes'
import { rankMove } from './rankMove'
import { boardBeforeToday, localRanking, simulatedBoard, simulatedMonths } from './simulatedBoards'

const DAY = 86_400_000
const inTehran = (time: string) => Date.parse(`${time}+03:30`)
/** A Wednesday, 2 Dey 1405. */
const NOW = inTehran('2026-12-23T15:00')
const TODAY = inTehran('2026-12-23T00:00')
const people = samplePeople()

describe('periods', () => {
  test('a week runs from Saturday to Saturday, and a month follows the Jalali calendar', () => {
    const saturday = inTehran('2026-12-19T00:00')
    expect([saturday, NOW, inTehran('2026-12-25T23:59')].map(rankWeekStart)).toEqual([saturday, saturday, saturday])
    expect(periodEnd('week', NOW)).toBe(saturday + 7 * DAY)
    expect(periodKey('month', NOW)).toBe('m:1405-10')
    expect(periodEnd('month', NOW)).toBe(jalaliMonthStart({ y: 1405, m: 11 }))
    expect(RANK_PERIODS.map((period) => periodKey(period, NOW) === periodKey(period, NOW + 4 * DAY))).toEqual([false, true, true])
  })
  test.each([
    [1403, 1, -1, 1402, 12],
    [1402, 12, 1, 1403, 1],
    [1405, 10, -22, 1403, 12],
  ])('%i-%i and %i months is %i-%i', (y, m, by, year, month) => expect(shiftMonth({ y, m }, by)).toEqual({ y: year, m: month }))
  test('the server’s key of a week is its first day in Tehran', () =>
    expect(serverPeriodKey('week', Date.parse('2024-05-17T20:30:00Z'))).toBe('w:2024-05-18'))
  test('the label of a week in two months names both', () => {
    const start = inTehran('2026-12-19T00:00')
    expect([periodLabel('week', start, 'en'), periodLabel('week', start, 'fa')]).toEqual(['28 Azar – 4 Dey', '۲۸ آذر تا ۴ دی'])
    expect([periodLabel('week', start + 7 * DAY, 'en'), periodLabel('month', start + 7 * DAY, 'fa')]).toEqual(['5–11 Dey', 'دی ۱۴۰۵'])
  })
})

describe('simulated leaderboards', () => {
  test('they stay the same during a period, and nobody wins more matches than they play', () => {
    const mina = simulatedBoard(people, 'quiz', 'all', 'all').find(({ person }) => person === people[0])
    expect(mina).toMatchObject({ wins: 318, played: 462 })
    for (const { id } of GAME_CATALOGUE)
      for (const period of RANK_PERIODS) {
        const rows = simulatedBoard(people, id, period, periodKey(period, NOW))
        expect(rows).toHaveLength(12)
        expect(rows.every(({ wins, played }) => played > wins)).toBe(true)
        expect(rows.every((row, k) => k === 0 || rows[k - 1]!.wins >= row.wins)).toBe(true)
      }
  })
  test('a month’s champion is the first on its podium', () => {
    const months = simulatedMonths(people, 'chess', NOW)
    expect(months.map(({ key }) => key)).toEqual(['m:1405-9', 'm:1405-8', 'm:1405-7', 'm:1405-6', 'm:1405-5', 'm:1405-4'])
    expect(months.every(({ champion, podium }) => podium?.length === 3 && podium[0]!.person === champion)).toBe(true)
  })
})

test.each([
  [4, undefined, null],
  [4, null, { kind: 'new' }],
  [4, 4, { kind: 'hold' }],
  [4, 8, { kind: 'up', places: 4, leap: false }],
  [9, 4, { kind: 'down', places: 5, leap: true }],
])('rank %i after %s', (rank, before, move) => expect(rankMove(rank, before)).toEqual(move))

const game = (at: number, outcome: GameHistoryRow['outcome'] = 'win', id = 'quiz') => ({ game: id, at, outcome }) as GameHistoryRow
const row = (wins: number, k: number): RankStanding => ({ person: people[k]!, wins, played: wins + 1 })

describe('the user’s own place', () => {
  const rows = [9, 6, 6, 4].map(row)
  test.each([
    ['no games', { rank: null, wins: 0, played: 0 }, { rank: null, next: { wins: 5, rank: 4 } }],
    [
      'a user who is three wins behind needs four to pass the next player',
      { rank: 2, wins: 6, played: 9 },
      { rank: 2, next: { wins: 4, rank: 1 } },
    ],
    [
      'a user with as many wins as the next player needs one to pass them',
      { rank: 3, wins: 6, played: 9 },
      { rank: 3, next: { wins: 1, rank: 2 } },
    ],
    ['the leader has nobody to pass', { rank: 1, wins: 9, played: 9 }, { rank: 1, next: null }],
    [
      'a user far below the rows from the server has to pass the last of them',
      { rank: 812, wins: 1, played: 9 },
      { rank: 812, next: { wins: 4, rank: 4 } },
    ],
  ])('%s', (_, me, expected) => expect(ownStanding({ rows, me })).toMatchObject(expected))

  test('without an account, this phone’s matches of this week and game count', () => {
    const week = (history: GameHistoryRow[]) => localRanking(people, history, 'quiz', 'week', TODAY)
    const history = [game(TODAY + 1), game(TODAY - DAY), game(TODAY - DAY, 'lose'), game(TODAY - 9 * DAY), game(TODAY, 'win', 'chess')]
    const board = week(history)
    const rankWith = (wins: number, rows: readonly { wins: number }[]) => 1 + rows.filter((row) => row.wins > wins).length
    const before = rankWith(1, boardBeforeToday(board.rows, 'quiz', periodKey('week', TODAY)))
    expect(board.me).toEqual({ rank: rankWith(2, board.rows), wins: 2, played: 3, prev: before })
    expect(ownStanding(week([game(TODAY + 1)])).move).toEqual({ kind: 'new' })
    expect(ownStanding(week([])).move).toBeNull()
  })
})

describe('past periods', () => {
  const boardOf = () => [9, 7, 3, 1].map(row)
  const lastWeek = rankWeekStart(NOW) - 3 * DAY
  const past = (change: Partial<Past>) =>
    pastPeriods({ game: 'quiz', period: 'week', now: TODAY, history: [], boardOf, awards: [], isMe: () => false, ...change })

  test('a user who has never played is told so for each period', () => {
    const periods = past({})
    expect(periods).toHaveLength(12)
    expect(periods.every(({ me }) => me.known && me.rank === null && me.played === 0)).toBe(true)
  })
  test('a week is judged by its leaderboard, and periods before the oldest match are unknown', () => {
    const history = [...Array.from({ length: 5 }, () => game(lastWeek)), game(lastWeek, 'lose')]
    const [last, before] = past({ history })
    expect(last).toMatchObject({ me: { rank: 3, wins: 5, played: 6 } })
    expect(before!.me.known).toBe(false)
    expect(tallyPeriods(past({ history }))).toMatchObject({ paid: 0, best: 3, firsts: 0 })
  })
  test('with an account, the server’s prizes count, and an unconfirmed prize doesn’t', () => {
    const award = { game: 'quiz', rank: 14, wins: 8, played: 20, diamonds: 0, goldDays: 0, coins: 200, at: NOW, paid: false }
    const period = serverPeriodKey('week', rankWeekStart(NOW - 7 * DAY))
    const awards: RankAward[] = [
      { ...award, period, paid: true, coins: 900 },
      { ...award, period },
      { ...award, period, game: 'chess' },
    ]
    const periods = past({ awards, boardOf: () => [] })
    expect(periods[0]).toMatchObject({ me: { rank: 14, wins: 8, known: true }, prize: { coins: 200 }, pending: true })
    expect(tallyPeriods(periods)).toMatchObject({ paid: 0, best: 14 })
  })
  test.each([
    ['a user outside the top three has no rank, however many matches they have won', 9, -1, { rank: null, wins: 9 }],
    ['a user in the top three has the rank and wins of the leaderboard', 1, 1, { rank: 2, wins: 7 }],
    ['wins aren’t counted if the stored matches don’t go back far enough', 50, -1, { rank: null, wins: null }],
  ])('of a past month on the server: %s', (_, won, place, me) => {
    const isMe = (id: number) => id === people[place]?.id
    const month = { period: 'month', isMe, boardOf: () => [9, 7, 3].map(row) } as const
    const history = Array.from({ length: won }, () => game(inTehran('2026-12-10T00:00')))
    expect(past({ ...month, history })[0]!.me).toMatchObject(me)
  })
})

test('a rank below the last band wins nothing', () => {
  const table = prizeTable([{ from: 1, to: 10, diamonds: 0, goldDays: 0, coins: 800 }])
  expect([table.paidTo, bandFor(table, 10)?.coins, bandFor(table, 11)]).toEqual([10, 800, undefined])
})

test.each([
  [{ minPlayed: 0, coins: 0 }, 'Prizes go to the top 10.'],
  [{ minPlayed: 5, coins: 200 }, 'The main prizes go to the top 10. Everyone else gets 200 coins for 5 games or more.'],
])('the sentence about prizes names everyone who wins one: %o', (tail, rule) => {
  const table = prizeTable([{ from: 1, to: 10, diamonds: 0, goldDays: 0, coins: 800 }], 0, tail)
  expect(prizeRule(table, (key, values) => translate('en', key, values)!, String)).toBe(rule)
})
