import { beforeEach, expect, test, vi } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'
import { befriend, follow, followersOf, followingOf, unfollow, visit, visitsTo } from '../../../dev/server/town/bonds'
import type { User } from '../../../dev/server/world'

const server = standInForTests()
let me: User
let other: User
beforeEach(async () => {
  vi.resetModules()
  me = await server.signIn({ name: 'Me' })
  other = server.standIn.world.addUser({ name: 'Other' })
  server.standIn.calls.length = 0
})

const followCalls = () => server.standIn.calls.filter(({ path }) => path.endsWith('/follow')).map(({ method }) => method)
const follows = async () => {
  const { useFollowStore, syncFollows } = await import('#/people/followStore')
  return { ...useFollowStore.getState(), store: useFollowStore, ids: () => useFollowStore.getState().following, syncFollows }
}

test('after several quick taps, the server has the last state', async () => {
  const { follow: begin, unfollow, ids } = await follows()
  const letGo = server.standIn.hold('POST /users/:id/follow')
  const all = [begin(other.id), unfollow(other.id), begin(other.id), unfollow(other.id)]
  expect(ids()).toEqual([])
  letGo()
  await Promise.all(all)
  expect(followingOf(server.standIn.world, me)).toEqual([])
  await Promise.all([begin(other.id), begin(other.id)])
  expect(ids()).toEqual([other.id])
  expect(followingOf(server.standIn.world, me)).toEqual([other])
})

test('a refused follow is undone and returns the reason; a follow without a connection stays and is sent later', async () => {
  const { follow: begin, ids } = await follows()
  server.standIn.trouble({ on: 'POST /users/:id/follow', status: 403, body: { error: 'blocked' } })
  expect(await begin(other.id)).toEqual({ ok: false, why: 'blocked' })
  expect(ids()).toEqual([])
  server.standIn.trouble({ on: 'POST /users/:id/follow', drop: 'before' })
  expect(await begin(other.id)).toEqual({ ok: true })
  expect(ids()).toEqual([other.id])
  await expect.poll(() => followingOf(server.standIn.world, me)).toEqual([other])
  expect(followCalls()).toEqual(['POST', 'POST', 'POST'])
})

test('the server’s lists replace the local ones, except for changes that are still being sent', async () => {
  const { world } = server.standIn
  const friend = world.addUser({ name: 'Friend' })
  befriend(world, me, friend)
  const { follow: begin, ids, store, syncFollows } = await follows()
  store.setState({ following: [77] })
  const letGo = server.standIn.hold('POST /users/:id/follow')
  const running = begin(other.id)
  await syncFollows()
  expect(new Set(ids())).toEqual(new Set([friend.id, other.id]))
  letGo()
  await running
  expect(followersOf(world, other)).toEqual([me])
})

test('on a new phone, all friends are loaded page by page, also after a failure', async () => {
  const { world } = server.standIn
  const friends = Array.from({ length: 120 }, () => world.addUser({ name: 'Friend' }))
  for (const friend of friends) befriend(world, me, friend)
  const { ids, syncFollows } = await follows()
  const { contentShown } = await import('#/lib/firstContent')
  const reading = syncFollows()
  await expect.poll(ids).toHaveLength(50)
  contentShown()
  await reading
  expect(new Set(ids())).toEqual(new Set(friends.map(({ id }) => id)))
  server.standIn.calls.length = 0
  await syncFollows()
  expect(server.standIn.calls).toHaveLength(2)

  const { useFollowStore } = await import('#/people/followStore')
  useFollowStore.setState(useFollowStore.getInitialState(), true)
  server.standIn.trouble({ on: 'GET /users/:id/following', status: 200, body: {} })
  await expect(syncFollows()).rejects.toThrow()
  await syncFollows()
  expect(ids()).toHaveLength(120)
})

test('an unfollow on another phone is applied here, even far down in the list', async () => {
  const { world } = server.standIn
  const friends = Array.from({ length: 120 }, () => world.addUser({ name: 'Friend' }))
  for (const friend of friends) befriend(world, me, friend)
  const { follow: begin, ids, syncFollows } = await follows()
  const { contentShown } = await import('#/lib/firstContent')
  contentShown()
  await syncFollows()
  unfollow(world, me, friends[0]!)
  unfollow(world, me, friends[60]!)
  const [first, second] = [0, 1].map(() => server.standIn.hold('GET /users/:id/following'))
  const reading = syncFollows()
  await first!.reached
  first!()
  await second!.reached
  // A person followed during the loading isn't on any of the following pages.
  await begin(other.id)
  second!()
  await reading
  expect(new Set(ids())).toEqual(new Set(followingOf(world, me).map(({ id }) => id)))
  server.standIn.calls.length = 0
  await syncFollows()
  expect(server.standIn.calls).toHaveLength(2)
})

test('nobody is lost when a list is read again while an earlier reading still waits for the last page', async () => {
  const { world } = server.standIn
  const people = Array.from({ length: 120 }, () => world.addUser({ name: 'Friend' }))
  for (const person of people) follow(world, me, person)
  const { ids, store, syncFollows } = await follows()
  const { contentExpected, contentShown } = await import('#/lib/firstContent')
  contentShown()
  const [first, second, last] = [0, 1, 2].map(() => server.standIn.hold('GET /users/:id/following'))
  first!()
  second!()
  const earlier = syncFollows()
  await last!.reached
  await syncFollows()
  expect(ids()).toHaveLength(120)
  unfollow(world, me, people[60]!)
  contentExpected()
  const again = syncFollows()
  await vi.waitFor(() => expect(store.getState().unread.following).toBeTruthy())
  last!()
  await earlier
  contentShown()
  await again
  expect(new Set(ids())).toEqual(new Set(followingOf(world, me).map(({ id }) => id)))
})

test('a list requested before an unfollow doesn’t undo it', async () => {
  befriend(server.standIn.world, me, other)
  const { unfollow: letGoOf, ids, syncFollows } = await follows()
  await syncFollows()
  const { usePeopleListsStore } = await import('#/people/peopleListsStore')
  const letGo = server.standIn.hold('GET /me/friends')
  const read = usePeopleListsStore.getState().load('friends')
  await letGo.reached
  await letGoOf(other.id)
  letGo()
  await read
  expect(ids()).toEqual([])
})

test('a list requested before a follow or unfollow doesn’t undo it, even if the next request fails', async () => {
  const { world } = server.standIn
  const friends = Array.from({ length: 60 }, () => world.addUser({ name: 'Friend' }))
  for (const friend of friends) befriend(world, me, friend)
  const { follow: begin, unfollow: letGoOf, ids, syncFollows } = await follows()
  const { contentShown } = await import('#/lib/firstContent')
  contentShown()
  await syncFollows()
  const letGo = server.standIn.hold('GET /users/:id/following')
  const reading = syncFollows()
  await letGo.reached
  server.standIn.trouble({ on: 'GET /users/:id/following', status: 503 })
  await begin(other.id)
  await letGoOf(friends.at(-1)!.id)
  letGo()
  await expect(reading).rejects.toMatchObject({ status: 503 })
  expect(new Set(ids())).toEqual(new Set(followingOf(world, me).map(({ id }) => id)))
})

test('follows that were read during an unfollow are read again afterwards', async () => {
  const { world } = server.standIn
  const friends = [other, world.addUser()]
  for (const friend of friends) befriend(world, me, friend)
  const { followChanges } = await import('#/app/staleLists')
  followChanges()
  const { unfollow: letGoOf, ids, syncFollows } = await follows()
  const letGo = server.standIn.hold('DELETE /users/:id/follow')
  const last = letGoOf(other.id)
  await letGo.reached
  await syncFollows()
  // An unfollow that the list lacked.
  unfollow(world, me, friends[1]!)
  expect(ids()).toEqual([friends[1]!.id])
  letGo()
  await last
  await vi.waitFor(() => expect(ids()).toEqual([]))
})

test('somebody whom the user has just followed is in the list, although it was loaded a moment ago', async () => {
  const { follow: begin } = await follows()
  const { usePeopleListsStore } = await import('#/people/peopleListsStore')
  const { load } = usePeopleListsStore.getState()
  await load('following')
  await begin(other.id)
  await load('following')
  expect(usePeopleListsStore.getState().lists.following.people.map(({ id }) => id)).toEqual([other.id])
})

test('a list is loaded at most once a minute, page by page and without duplicates', async () => {
  const { world } = server.standIn
  const fans = Array.from({ length: 25 }, () => world.addUser({ name: 'Fan' }))
  for (const fan of fans) follow(world, fan, me)
  const { usePeopleListsStore } = await import('#/people/peopleListsStore')
  const { load, more } = usePeopleListsStore.getState()
  const list = () => usePeopleListsStore.getState().lists.followers
  await Promise.all([load('followers'), load('followers')])
  await load('followers')
  expect(list()).toMatchObject({ total: 25, loading: false, failed: false })
  expect(list().people).toHaveLength(20)
  // A new follower moves all others down by one, so the next page begins with a known one.
  follow(world, other, me)
  await more('followers')
  expect(new Set(list().people.map(({ id }) => id)).size).toBe(25)
  expect(list()).toMatchObject({ total: 26, cursor: null })
  await more('followers')
  expect(server.standIn.calls.filter(({ path }) => path.endsWith('/followers'))).toHaveLength(2)

  server.standIn.trouble({ on: 'GET /users/:id/followers', status: 503 })
  await load('followers', true)
  expect(list()).toMatchObject({ failed: true, loading: false })
  expect(list().people).toHaveLength(25)

  // One follower is added and another removed while the user scrolls through the list.
  const another = world.addUser({ name: 'Fan' })
  follow(world, another, me)
  unfollow(world, other, me)
  await load('followers', true)
  expect(list().people.map(({ id }) => id)).toEqual(followersOf(world, me).map(({ id }) => id))
  expect(list().cursor).toBeNull()
})

test('a person who views the profile again moves to the top, and the others keep their places', async () => {
  const { world } = server.standIn
  const guests = Array.from({ length: 45 }, () => world.addUser({ name: 'Guest' }))
  for (const [k, guest] of guests.entries()) visit(world, guest, me, Date.now() - 1000 + k)
  const { usePeopleListsStore } = await import('#/people/peopleListsStore')
  const { load, more } = usePeopleListsStore.getState()
  await load('views')
  await more('views')
  visit(world, guests[6]!, me)
  await load('views', true)
  await more('views')
  const ids = usePeopleListsStore.getState().lists.views.people.map(({ id }) => id)
  expect(ids).toEqual([...visitsTo(world, me).keys()].reverse())
})

test('a response that arrives after another user has signed in is ignored', async () => {
  befriend(server.standIn.world, me, other)
  const { usePeopleListsStore } = await import('#/people/peopleListsStore')
  const letGo = server.standIn.hold('GET /me/friends')
  const late = usePeopleListsStore.getState().load('friends')
  await letGo.reached
  await server.signIn()
  letGo()
  await late
  expect(usePeopleListsStore.getState().lists.friends).toMatchObject({ people: [], loading: false, at: null })
})

test('a username finds its person, however it is typed, and a number finds nobody', async () => {
  const { lookupUser } = await import('#/people/lookupUser')
  expect(await lookupUser(`@${other.username}`)).toMatchObject({ id: other.id })
  expect(await lookupUser(`@${other.username!.toUpperCase()}`)).toMatchObject({ id: other.id })
  expect(await lookupUser('nobody')).toBeNull()
  server.standIn.calls.length = 0
  expect(await lookupUser(' @ ')).toBeNull()
  expect(await lookupUser(`@${other.id}`)).toBeNull()
  await lookupUser('a/../me')
  expect(server.standIn.calls.map(({ path }) => path)).toEqual(['/users/a%2F..%2Fme'])
})

test('without an account, a username finds only sample people', async () => {
  const { storeTokens } = await import('#/core/session/tokens')
  const { lookupUser } = await import('#/people/lookupUser')
  const { samplePeople } = await import('#/people/samplePeople')
  await storeTokens()
  server.standIn.calls.length = 0
  expect(await lookupUser(`@${samplePeople()[1]!.username}`)).toEqual(samplePeople()[1])
  expect(await lookupUser(`@${other.username}`)).toBe('account')
  expect(server.standIn.calls).toEqual([])
})
