import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { watchCounts } from '#/account/ownCounts'
import { buildSettings } from '#/core/build/buildSettings'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { catchRethrownBugs } from '#/lib/rethrowBug.testing'
import { pause } from '#/lib/time'
import { listenForNotifications, refreshNotifications } from '#/notifications/notificationsApi'
import { useFollowStore } from '#/people/followStore'
import { useCommentsStore } from '#/posts/comments/commentsStore'
import { findPost } from '#/posts/loadPost'
import { cachedPost } from '#/posts/postRecords'
import { giveBrowser } from '../../dev/browser'
import { giveLike } from '../../dev/server/routes/likes'
import { actorOf, notifyUser } from '../../dev/server/routes/notifications'
import { commentOn, likePost, publishPost } from '../../dev/server/routes/posts'
import { standInForTests } from '../../dev/server/standInForTests'
import { follow } from '../../dev/server/town/bonds'
import type { User } from '../../dev/server/world'
import { followChanges } from './staleLists'

giveBrowser()

const server = standInForTests()
let me: User
let other: User

beforeAll(() => {
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
  watchCounts()
  followChanges()
  listenForNotifications()
})
beforeEach(async () => {
  other = server.standIn.world.addUser({ name: 'Reza' })
  me = await server.signIn()
  // The tests expect exact numbers, so the counts of the previous user must not remain.
  useCountsStore.getState().set({ views: 0, likes: 0, friends: 0, posts: 0, followers: 0, following: 0 })
  watchUserChannel(String(me.id))
  // An event sent before the channel is ready could be missed, and the test would wait for it in
  // vain.
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me.id}`))
  await refreshNotifications()
})

const counts = () => useCountsStore.getState().counts

test('new likes are counted when they arrive, even two at the same time', async () => {
  giveLike(server.standIn, other, me)
  giveLike(server.standIn, server.standIn.world.addUser({ name: 'Sara' }), me)
  await vi.waitFor(() => expect(counts()?.likes).toBe(2))
})

test('a follower becomes a friend when the user follows them back', async () => {
  follow(server.standIn.world, other, me)
  notifyUser(server.standIn, me, 'people.follow', { actor: actorOf(other) })
  await vi.waitFor(() => expect(useFollowStore.getState().followers).toEqual([other.id]))
  // Deliberately not awaited: the counts must change at once, before the server has answered.
  void useFollowStore.getState().follow(other.id)
  expect(counts()).toMatchObject({ friends: 1, following: 1 })
})

test('a user sees that a block has ended their own follow, once the other follows them again', async () => {
  // Only the phone believes in this follow, as the server's world has none from this user. The
  // event about the new follower has to make the app read the lists again, which removes it.
  useFollowStore.setState({ following: [other.id] })
  follow(server.standIn.world, other, me)
  notifyUser(server.standIn, me, 'people.follow', { actor: actorOf(other) })
  await vi.waitFor(() => expect(useFollowStore.getState()).toMatchObject({ following: [], followers: [other.id] }))
})

test('a post shows new likes and comments as soon as their author hears of them', async () => {
  const post = publishPost(server.standIn.world, me, { media: [], caption: '' })
  // Loads the post into the cache, where the events must then update it.
  await findPost(post.id)
  likePost(server.standIn, post, other)
  await vi.waitFor(() => expect(cachedPost(post.id)).toMatchObject({ likes: 1, comments: 0 }))
  commentOn(server.standIn, post, other, 'Lovely')
  await vi.waitFor(() => expect(cachedPost(post.id)).toMatchObject({ likes: 1, comments: 1 }))
})

test('a post that many people like at the same time isn’t read after each like', async () => {
  const post = publishPost(server.standIn.world, me, { media: [], caption: '' })
  await findPost(post.id)
  // Forgets the first read, so that only those caused by the likes are counted.
  server.standIn.calls.length = 0
  for (let fan = 0; fan < 30; fan++) {
    likePost(server.standIn, post, server.standIn.world.addUser())
    // Spreads the 30 likes over at least about 600 ms, so that they arrive as separate events.
    // Fewer than 15 reads then means that one read has to serve several likes.
    await pause(20)
  }
  expect(server.standIn.calls.filter(({ path }) => path === `/posts/${post.id}`).length).toBeLessThan(15)
})

test('a new reply appears in comments that are open', async () => {
  const post = publishPost(server.standIn.world, other, { media: [], caption: '' })
  const comment = commentOn(server.standIn, post, me, 'Where is that?')
  // Opened with one comment already there. The reply brings the total to 2 and is counted under
  // its parent, not as another comment at the top.
  await useCommentsStore.getState().open({ id: post.id, top: [], comments: 1 })
  const thread = () => useCommentsStore.getState().threads[post.id]
  commentOn(server.standIn, post, other, 'In Shiraz', comment)
  await vi.waitFor(() => expect(thread()).toMatchObject({ total: 2, by: { [comment.id]: { replies: 1 } } }))
})

test('a bug in reading a list again reaches the crash reporter', async () => {
  const post = publishPost(server.standIn.world, me, { media: [], caption: '' })
  const { refreshLoaded } = useCommentsStore.getState()
  // Puts the real function back even if the test fails, because the store outlives it.
  onTestFinished(() => useCommentsStore.setState({ refreshLoaded }))
  const bug = new TypeError('Cannot read properties of undefined')
  useCommentsStore.setState({ refreshLoaded: () => Promise.reject(bug) })
  // Has to be in place before the comment is made, so that the error is collected when it is
  // thrown again.
  const bugs = catchRethrownBugs()
  commentOn(server.standIn, post, other, 'Lovely')
  await vi.waitFor(() => expect(bugs).toEqual([bug]))
})
