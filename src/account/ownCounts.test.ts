import { beforeAll, expect, test, vi } from 'vitest'
import { blockNews, useBlocksStore } from '#/people/blocksStore'
import { watchBlockedRelations } from '#/people/endBlockedRelations'
import { syncFollows, useFollowStore } from '#/people/followStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { blockUser, unblockUser } from '#/safety/blocks/blockUser'
import { standInForTests } from '../../dev/server/standInForTests'
import { befriend, like, visit } from '../../dev/server/town/bonds'
import { countsOf } from '../../dev/server/town/card'
import type { User } from '../../dev/server/world'
import { useCountsStore } from './countsStore'
import { applyServerCounts, watchCounts } from './ownCounts'

const server = standInForTests()
beforeAll(watchCounts)
beforeAll(watchBlockedRelations)

const NONE = { views: 0, likes: 0, friends: 0, posts: 0, followers: 0, following: 0, viewsToday: 0 }
const counts = () => useCountsStore.getState().counts
/**
 * Takes only the three relation counts from the server's world; the others are zero unless a test
 * adds them.
 */
const serverCounts = (me: User) => {
  const { friends, following, followers } = countsOf(server.standIn.world, me)
  return { ...NONE, friends, following, followers }
}

async function withFriend() {
  const me = await server.signIn()
  const friend = server.standIn.world.addUser({ name: 'Sara' })
  befriend(server.standIn.world, me, friend)
  // The friend has to be among the followers, since `countFollow` looks there to decide whether a
  // follow also changes the number of friends.
  useFollowStore.setState({ following: [friend.id], followers: [friend.id] })
  applyServerCounts(serverCounts(me), performance.now())
  expect(counts()).toMatchObject({ friends: 1, following: 1 })
  return { me, friend }
}

test('unfollowing a friend updates the count before the server has answered', async () => {
  const { me, friend } = await withFriend()
  // Losing the request up to 99 times keeps the unfollow waiting, so the server goes on counting
  // the friend.
  server.standIn.trouble({ on: 'DELETE /users/:id/follow', drop: 'before', times: 99 })
  // Not awaited: the next line requires that the counts have changed already.
  void useFollowStore.getState().unfollow(friend.id)
  expect(counts()).toMatchObject({ friends: 0, following: 0 })
  // The server still says 1 and 1. `currentCounts` leaves out `friends` and `following` while a
  // follow is pending, so the shown zeros win over the received numbers.
  applyServerCounts(serverCounts(me), performance.now())
  expect(counts()).toMatchObject({ friends: 0, following: 0 })
})

test('a follow that the server refuses doesn’t count', async () => {
  await withFriend()
  const stranger = server.standIn.world.addUser()
  server.standIn.trouble({ on: 'POST /users/:id/follow', status: 403, body: { error: 'blocked' } })
  const following = useFollowStore.getState().follow(stranger.id)
  // The stranger doesn't follow the user, so only `following` rises, from 1 to 2. The refusal has
  // to take back exactly that step.
  expect(counts()).toMatchObject({ friends: 1, following: 2 })
  expect(await following).toMatchObject({ ok: false })
  expect(counts()).toMatchObject({ friends: 1, following: 1 })
})

test('while a follow waits for the server, its counts stay and the others are up to date', async () => {
  const { me } = await withFriend()
  const stranger = server.standIn.world.addUser()
  server.standIn.trouble({ on: 'POST /users/:id/follow', drop: 'before', times: 99 })
  await useFollowStore.getState().follow(stranger.id)
  // The server reports `following: 1`, which lacks the waiting follow and is dropped, while
  // `views` and `followers` are taken over. The list loaded next brings a total that lacks it too.
  applyServerCounts({ ...serverCounts(me), views: 5, followers: 9 }, performance.now())
  await usePeopleListsStore.getState().load('following', true)
  expect(counts()).toMatchObject({ friends: 1, following: 2, views: 5, followers: 9 })
})

test('a blocked friend doesn’t return with a list from a server that doesn’t know of the block', async () => {
  const { friend } = await withFriend()
  // The block is lost on its way, so the list of friends still contains the blocked person when it
  // arrives.
  server.standIn.trouble({ on: 'POST /blocks', drop: 'before' })
  blockUser(friend.id)
  await usePeopleListsStore.getState().load('friends', true)
  expect(useFollowStore.getState()).toMatchObject({ following: [], followers: [] })
})

test('a blocked friend doesn’t return with an older list that arrives after the end of the block', async () => {
  const { friend } = await withFriend()
  // Holds back the followers' response, which was requested before the block.
  const letGo = server.standIn.hold('GET /users/:id/followers')
  const reading = syncFollows()
  await letGo.reached
  blockUser(friend.id)
  // The block must have reached the server before it is undone. When the old list arrives, nobody
  // is blocked any more, so checking the current blocks alone wouldn't keep the friend out.
  await vi.waitFor(() => expect(blockNews.pending()).toEqual([]))
  unblockUser(friend.id)
  letGo()
  await reading
  expect(useFollowStore.getState()).toMatchObject({ following: [], followers: [] })
})

test('a blocked friend no longer follows the user, and the user doesn’t follow them', async () => {
  const { me, friend } = await withFriend()
  expect(counts()).toMatchObject({ followers: 1 })
  blockUser(friend.id)
  // `followers` falls through `subtractFollowers`, which counts those who left the list and are
  // blocked; the other two fall with the user's own follow.
  expect(counts()).toMatchObject({ friends: 0, following: 0, followers: 0 })
  // The server hears of the block later than the store, hence the polling.
  await expect.poll(() => serverCounts(me)).toEqual(counts())
})

test('the number of views equals the length of its list', async () => {
  const { me } = await withFriend()
  visit(server.standIn.world, server.standIn.world.addUser(), me)
  // One response carries both numbers: `countsIn` reads `views` from `totals.all` and `viewsToday`
  // from `totals.today`.
  await usePeopleListsStore.getState().load('views_today', true)
  expect(counts()).toMatchObject({ views: 1, viewsToday: 1, friends: 1 })
})

test('views and likes by a blocked person don’t count until the block ends', async () => {
  const { world } = server.standIn
  const me = await server.signIn()
  const [reza, mina] = [world.addUser(), world.addUser()]
  // Two visits by one person and one by the other make 3 views but only 2 visitors today.
  for (const person of [reza, reza, mina]) visit(world, person, me)
  for (const person of [reza, mina]) like(world, person, me)
  const { views, likes, views_today: viewsToday } = countsOf(world, me)
  const all = { views, likes, viewsToday }
  expect(all).toEqual({ views: 3, likes: 2, viewsToday: 2 })
  applyServerCounts({ ...NONE, ...all }, performance.now())
  // The lists have to be loaded before the block, as `hideBlocked` finds a blocked person's share
  // only in them.
  await usePeopleListsStore.getState().loadAll(true)
  useBlocksStore.setState({ ids: [reza.id] })
  // The blocked person's share is 2 views, 1 like and 1 visitor, so 3, 2 and 2 become 1, 1 and 1.
  expect(counts()).toMatchObject({ views: 1, likes: 1, viewsToday: 1 })
  // The server still sends the full numbers; `withoutBlocked` subtracts the share again, and it
  // must be subtracted once, not twice.
  applyServerCounts({ ...NONE, ...all }, performance.now())
  await usePeopleListsStore.getState().loadAll(true)
  expect(counts()).toMatchObject({ views: 1, likes: 1, viewsToday: 1 })
  // The share drops to zero and `hideBlocked` adds the difference back: 1 + 2 views, 1 + 1 likes,
  // 1 + 1 visitors.
  useBlocksStore.setState({ ids: [] })
  expect(counts()).toMatchObject(all)
})
