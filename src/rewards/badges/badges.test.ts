import { beforeEach, expect, test, vi } from 'vitest'
import { queuedKinds, sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { medalsOf } from '../../../dev/server/routes/badges'
import { standInForTests } from '../../../dev/server/standInForTests'
import { fetchBadges, saveFeaturedBadges, useBadgeStore } from './badgeStore'
import { markBadgesSeen } from './badgeSync'
import { BADGES, badgeById, badgesFor, earnedCount, nextBadge } from './badges'

const server = standInForTests()
const badges = () => useBadgeStore.getState()
beforeEach(() => useBadgeStore.setState(useBadgeStore.getInitialState(), true))

test('the catalogue has 53 badges with unique ids', () => {
  expect(BADGES).toHaveLength(53)
  expect(new Set(BADGES.map(({ id }) => id)).size).toBe(53)
})

test('the next badge is the one closest to completion; if two are equally close, the one with the smaller target', () => {
  expect(nextBadge({}, {})?.id).toBe('first-step')
  expect(nextBadge({ 'like.sent': 9 }, {})?.id).toBe('heart-10')
  expect(nextBadge({ 'quiz.win': 5, 'gift.sent': 10 }, { giver: 1, 'gift-10': 1, 'quiz-win': 1 })?.id).toBe('quiz-25')
  expect(nextBadge({}, Object.fromEntries(BADGES.map(({ id }) => [id, 1])))).toBeUndefined()
})

test('a badge that can’t be earned any more is listed only for users who have it', () => {
  expect(badgesFor({})).not.toContain(badgeById('here'))
  expect(badgesFor({ here: 1 })).toContain(badgeById('here'))
})

test('badges that this version doesn’t know aren’t counted', () => {
  expect(earnedCount({ face: 1, 'no-badge': 1 })).toBe(1)
})

test('a fourth pinned badge replaces the oldest, and only earned badges can be pinned', () => {
  const ids = ['first-step', 'face', 'named', 'hello']
  useBadgeStore.setState({ earned: Object.fromEntries(ids.map((id) => [id, 1])) })
  for (const id of [...ids, 'founder']) badges().feature(id)
  expect(badges().featured).toEqual(['face', 'named', 'hello'])
  badges().feature('named')
  expect(badges().featured).toEqual(['face', 'hello'])
})

test('a badge that was announced isn’t announced again, even if the server still lists it as unseen', () => {
  const response = { counts: {}, earned: { face: 1, named: 1 }, featured: [], unseen: ['face', 'named', 'no-badge'] }
  badges().hydrate(response, performance.now())
  expect(badges().fresh).toEqual(['face', 'named'])
  expect(badgeById(badges().takeFresh())?.id).toBe('face')
  badges().hydrate(response, performance.now())
  expect(badges().fresh).toEqual(['named'])
})

test('a pinned badge stays while its request is running, even if a response lacks it', async () => {
  await server.signIn({})
  // Badges that were pinned without an account.
  await sendQueuedWrites()
  const response = (featured: string[]) => ({ status: 200, body: { data: { counts: {}, earned: { face: 1 }, unseen: [], featured } } })
  badges().hydrate(response([]).body.data, performance.now())
  const letGo = server.standIn.hold('PUT /me/badges/featured', response(['face']))
  badges().feature('face')
  await letGo.reached
  server.standIn.trouble({ on: 'GET /me/badges', times: 9, ...response([]) })
  await fetchBadges()
  expect(badges().featured).toEqual(['face'])
  letGo()
  await vi.waitFor(() => expect(queuedKinds()).toEqual([]))
  server.standIn.trouble({ on: 'PUT /me/badges/featured', status: 422 })
  badges().feature('face')
  expect(badges().featured).toEqual([])
  await vi.waitFor(() => expect(badges().featured).toEqual(['face']))
})

test('a late response that was requested before a badge was pinned doesn’t unpin it', async () => {
  const user = await server.signIn()
  const medals = Object.assign(medalsOf(server.standIn.world, user), { earned: { face: 1 } })
  const before = { ...medals }
  const requestedAt = performance.now()
  await saveFeaturedBadges(['face'])
  expect(medals.featured).toEqual(['face'])
  badges().hydrate(before, requestedAt)
  expect(badges().featured).toEqual(['face'])
  badges().hydrate(before, performance.now())
  expect(badges().featured).toEqual([])
})

test('a badge pinned offline right after a start stays pinned and is saved later; so is the mark that a badge was seen', async () => {
  const user = await server.signIn()
  const { world } = server.standIn
  Object.assign(medalsOf(world, user), { earned: { face: 1 }, unseen: ['face'] })
  useBadgeStore.setState({ earned: { face: 1 } })
  for (const on of ['PUT /me/badges/featured', 'POST /me/badges/seen']) server.standIn.trouble({ on, status: 503, times: 99 })
  badges().feature('face')
  await markBadgesSeen(['face'])
  useBadgeStore.setState({ dismissed: [] })
  await fetchBadges()
  expect(badges()).toMatchObject({ featured: ['face'], fresh: [] })
  server.standIn.endTroubles()
  await sendQueuedWrites()
  expect(medalsOf(world, user)).toMatchObject({ featured: ['face'], unseen: [] })
})
