/*
 * Checks how a league season moves players between tiers, pays prizes, counts points and finds its
 * own start and end. Zones follow from the rank and the group size, and the next tier follows from
 * the zone. Season times are written with Tehran's offset, so the results don't depend on the time
 * zone of the machine.
 */
import { expect, test } from 'vitest'
import {
  LEAGUE_TIERS,
  type LeagueTier,
  leagueMatchPoints,
  leaguePrizeFor,
  nextTier,
  rankLeague,
  seasonOf,
  seasonStart,
  tierDown,
  tierUp,
  zoneOf,
} from './leagues'

test('bronze is the lowest tier, and legend the highest', () => {
  expect(LEAGUE_TIERS.map(tierUp)).toEqual(['silver', 'gold', 'emerald', 'legend', 'legend'])
  expect(LEAGUE_TIERS.map(tierDown)).toEqual(['bronze', 'bronze', 'silver', 'gold', 'emerald'])
})

test.each<[rank: number, tier: LeagueTier, zone: string, next: LeagueTier]>([
  [7, 'gold', 'promote', 'emerald'],
  [8, 'gold', 'hold', 'gold'],
  [23, 'gold', 'hold', 'gold'],
  [24, 'gold', 'relegate', 'silver'],
  [1, 'legend', 'hold', 'legend'],
  [30, 'bronze', 'hold', 'bronze'],
])('rank %i in %s: %s', (rank, tier, zone, next) => {
  expect(zoneOf(rank, tier)).toBe(zone)
  expect(nextTier(rank, tier)).toBe(next)
})

test('in small groups, promotion has priority over relegation, and a group may relegate nobody', () => {
  // In a group of 10, ranks above 3 would go down, but rank 5 is also within the first 7 and goes
  // up.
  expect([zoneOf(5, 'gold', 10), zoneOf(8, 'gold', 10), zoneOf(30, 'gold', 30, 7, 0)]).toEqual(['promote', 'relegate', 'hold'])
})

test('consecutive days raise the points up to a limit', () => {
  // Day 7 reaches the limit of six bonus steps: 30 + 6 * 5 = 60. A streak of 0 gives no negative
  // bonus.
  expect([0, 1, 2, 7, 10].map((streak) => leagueMatchPoints(true, streak))).toEqual([30, 30, 35, 60, 60])
  expect(leagueMatchPoints(false, 1)).toBe(10)
})

test('the first seven ranks win a prize', () => {
  expect([1, 3, 7, 8].map((rank) => leaguePrizeFor('gold', rank))).toEqual([
    { gems: 210, goldDays: 1 },
    { gems: 105, goldDays: 0 },
    { gems: 45, goldDays: 0 },
    { gems: 0, goldDays: 0 },
  ])
})

test('a season runs from one Saturday midnight in Tehran to the next', () => {
  const inTehran = (time: string) => Date.parse(`${time}+03:30`)
  const [startsAt, endsAt] = [inTehran('2025-03-15T00:00'), inTehran('2025-03-22T00:00')]
  expect([startsAt, endsAt - 1, endsAt].map(seasonStart)).toEqual([startsAt, startsAt, endsAt])
  // Saturday 00:00 in Tehran is Friday 20:30 in UTC, hence the 14th in the id.
  expect(seasonOf('quiz', inTehran('2025-03-18T12:00'))).toEqual({ id: 'quiz-2025-03-14', game: 'quiz', startsAt, endsAt })
})

test('with equal points, the ranking puts more games first', () => {
  const rows = [
    { id: 'a', points: 5, played: 1, at: 1 },
    { id: 'b', points: 5, played: 2, at: 9 },
    { id: 'c', points: 5, played: 2, at: 3 },
  ]
  expect(rankLeague(rows).map(({ id }) => id)).toEqual(['c', 'b', 'a'])
})
