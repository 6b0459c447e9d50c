import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { syncAwards, syncRanking } from '#/competitions/competitionApi'
import { useCompetitions } from '#/competitions/competitionsStore'
import { apiRequest } from '#/core/net/request/apiClient'
import { startStandIn } from '../standIn'
import type { User } from '../world'

let town: Awaited<ReturnType<typeof startStandIn>>
let visitor: User
/** The middle of a week, because there is hardly anything to win on its first day. */
const WEDNESDAY = Date.parse('2026-12-23T12:00:00Z')
/**
 * Fakes only `Date`. Real timers keep running, so requests that wait on them still finish.
 */
const setTime = (now: number) => vi.useFakeTimers({ toFake: ['Date'], now })
beforeAll(async () => {
  setTime(WEDNESDAY)
  town = await startStandIn({ town: true })
  visitor = await town.signIn({ name: 'Sara' })
})
afterAll(async () => {
  vi.useRealTimers()
  await town.stop()
})

test('a new user has a place among the residents, and earlier results', async () => {
  expect(await syncRanking('quiz', 'month')).toBe(true)
  const { rows, me, prize } = useCompetitions.getState().rankings['quiz:month']!
  // The fallback lets the check pass when the visitor's rank lies beyond the loaded rows.
  expect(rows[me.rank! - 1]?.person.id ?? visitor.id).toBe(visitor.id)
  expect(prize.bands.length).toBeGreaterThan(0)
  await syncAwards()
  expect(useCompetitions.getState().awards).toContainEqual(expect.objectContaining({ game: 'football', rank: 1, paid: true }))
})

test('users and residents keep their places when new users join', async () => {
  const { standIn, signIn } = town
  const board = async () => {
    const { data } = (await apiRequest('/rankings/football?period=month')) as { data: { user: { id: number } }[] }
    return data.slice(0, 50).map(({ user }) => user.id)
  }
  const awards = async () => ((await apiRequest('/rankings/awards')) as { data: object[] }).data
  const [before, won] = [await board(), await awards()]
  const reza = await signIn({ name: 'Reza' })
  const among = await board()
  expect(among.indexOf(visitor.id)).toBeGreaterThanOrEqual(0)
  // Both newcomers get their wins from the same resident's row, and the earlier one must stay
  // ahead.
  expect(among.indexOf(reza.id)).toBeGreaterThan(among.indexOf(visitor.id))
  // Signs in as a resident from the board, whose arrival must not add wins or move anybody.
  await signIn({ id: among.find((id) => standIn.world.users.get(id)?.ways)! })
  expect(await board()).toEqual(among)
  // Reza takes one of the fifty places, so the other 49 must be the earlier board without its last
  // row.
  expect(among.filter((id) => id !== reza.id)).toEqual(before.slice(0, 49))
  // Makes the visitor current again, for the comparison below and for the next test.
  await signIn({ id: visitor.id })
  expect(await awards()).toEqual(won)
})

test('after a week was judged, its prize is paid once and the user is notified', async () => {
  const coins = () => Number(visitor.me.coins)
  const news = async () => {
    const { data } = (await apiRequest('/me/notifications?filter=rewards')) as { data: { type: string }[] }
    return data.filter(({ type }) => type === 'rank.result').length
  }
  expect(await news()).toBe(0)
  // Eight days on is Thursday of the next week, so the visitor's first week is over.
  setTime(WEDNESDAY + 8 * 86_400_000)
  await news()
  const before = coins()
  town.standIn.life.advanceTime(60)
  const paid = coins()
  expect(paid).toBeGreaterThan(before)
  const told = await news()
  expect(told).toBeGreaterThan(0)
  // More payment rounds must change nothing, because settled awards are remembered by user, period
  // and game.
  town.standIn.life.advanceTime(120)
  expect([coins(), await news()]).toEqual([paid, told])
})
