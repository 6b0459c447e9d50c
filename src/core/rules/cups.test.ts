/*
 * Checks the cup rules with plain numbers: the phases of a cup, prizes by rank, points for each
 * kind of game, and the final ranking. Times are passed in as arguments, so no test depends on the
 * clock. Many of the inputs lie on a limit or just outside it, because that is where a changed
 * comparison shows first.
 */
import { expect, test } from 'vitest'
import {
  cupScore,
  cupStatus,
  entryFlags,
  entryScore,
  isFast,
  JUDGING_MS,
  lastPaid,
  ludoMatchPoints,
  matchPoints,
  maxPointsOf,
  prizeFor,
  questionPoints,
  rankStandings,
} from './cups'

test('a cup opens, closes and ends its judging at the exact millisecond', () => {
  const cup = { startsAt: 100, endsAt: 200 }
  const times = [99, 100, 199, 200, 199 + JUDGING_MS, 200 + JUDGING_MS]
  expect(times.map((at) => cupStatus(cup, at))).toEqual(['upcoming', 'open', 'open', 'judging', 'judging', 'done'])
})

test('a rank gets the prize of its band', () => {
  const bands = [
    { from: 1, to: 1, gems: 90 },
    { from: 2, to: 5, gems: 20 },
  ]
  expect([1, 2, 5, 6].map((rank) => prizeFor({ bands }, rank))).toEqual([90, 20, 20, 0])
  expect([lastPaid({ bands }), lastPaid({ bands: [] })]).toEqual([5, 0])
})

test('a correct answer gives more points the faster it is', () => {
  // Half the limit left gives 100 + 50 * 5000 / 10000 = 125. Negative times count as 0, and late
  // answers keep the base 100.
  expect([-5, 0, 5000, 10_000, 12_000].map((ms) => questionPoints(true, ms, 10_000, false))).toEqual([150, 150, 125, 100, 100])
  expect([questionPoints(false, 0, 10_000, false), questionPoints(true, 0, 10_000, true)]).toEqual([0, 0])
  expect(matchPoints([150, 100, 0], true)).toBe(350)
})

test('ludo gives points for the place and for pawns that reached home', () => {
  // Place 0 counts as first, and place 5 of 4 can't go below zero. Second place gets 200 * 2 / 3,
  // rounded to 133.
  expect([0, 1, 2, 3, 4, 5].map((place) => ludoMatchPoints(place, 4, 0))).toEqual([200, 200, 133, 67, 0, 0])
  // With one seat there is no place to win, so only pawns count, at most four: 4 * 15 = 60.
  expect([ludoMatchPoints(2, 2, 3), ludoMatchPoints(1, 1, 9), ludoMatchPoints(1, 2, 4)]).toEqual([45, 60, 260])
  expect([maxPointsOf('quiz', 6), maxPointsOf('monch2', 6), maxPointsOf('football', 6)]).toEqual([1000, 260, 275])
})

test('an entry counts its best games, and being away isn’t suspicious', () => {
  const points = [300, 120, 280, 90]
  // A limit above the number of games simply adds them all up.
  expect([cupScore(points, 2), cupScore(points, 10)]).toEqual([580, 790])
  const entry = {
    matches: [
      { points: 5, flags: ['away', 'fast'] as const },
      { points: 9, flags: ['device'] as const },
    ],
  }
  expect([entryScore(entry, { counted: 1 }), entryFlags(entry)]).toEqual([9, 2])
})

test('only a correct answer can be too fast', () => {
  expect([isFast([349], [true]), isFast([350], [true]), isFast([100, 900], [false, true])]).toEqual([true, false, false])
})

test('the ranking puts fewer games first, then the earlier entry, and doesn’t change the original list', () => {
  const rows = [
    { id: 'a', points: 5, matches: 2, at: 1 },
    { id: 'b', points: 5, matches: 1, at: 9 },
    { id: 'c', points: 8, matches: 9, at: 9 },
    { id: 'd', points: 5, matches: 1, at: 3 },
  ]
  // `c` leads by points. `a` played more games than the others with 5, and `d` entered before `b`.
  expect(rankStandings(rows).map(({ id }) => id)).toEqual(['c', 'd', 'b', 'a'])
  expect(rows[0]!.id).toBe('a')
})
