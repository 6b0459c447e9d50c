import { beforeEach, expect, test, vi } from 'vitest'
import { DAY } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { postsOf, publishPost } from '../../dev/server/routes/posts'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'

const server = standInForTests()
let user: User
beforeEach(async () => {
  vi.resetModules()
  user = server.standIn.world.addUser()
  await server.signIn(user)
})

const sent = (path: string) => server.standIn.calls.filter((call) => call.path === path)
const publish = (author: User) => publishPost(server.standIn.world, author, { media: [], caption: '' })

test('views are sent in batches, each post once, and the user’s view of an own post doesn’t count as new', async () => {
  const { queuePostView, flushPostViews } = await import('./postViewBeacon')
  const { usePostViewsStore, newViewsSince } = await import('./postViewsStore')
  const { usePostActions, viewsNow } = await import('./postActions')
  const ownPost = publish(user)
  const others = Array.from({ length: 19 }, () => publish(server.standIn.world.addUser()))
  for (const { id } of [...others, ...others]) queuePostView(id)
  queuePostView(-1)
  expect(sent('/posts/views')).toHaveLength(0)
  usePostViewsStore.getState().addUnknownPosts([{ id: ownPost.id, views: 0 }])
  queuePostView(ownPost.id, 4)
  await expect.poll(() => usePostViewsStore.getState().seen).toEqual({ [ownPost.id]: 1 })
  expect(sent('/posts/views').map(({ body }) => (body.ids as number[]).length)).toEqual([20])
  expect(newViewsSince(usePostViewsStore.getState().seen, ownPost.id, 5)).toBe(4)
  expect([4, 50].map((views) => viewsNow(usePostActions.getState(), { id: ownPost.id, views }))).toEqual([5, 50])

  const late = publish(user)
  server.standIn.trouble({ on: 'POST /posts/views', status: 503 })
  queuePostView(late.id)
  flushPostViews()
  await expect
    .poll(() => {
      queuePostView(late.id)
      flushPostViews()
      return postsOf(server.standIn.world).get(late.id)!.viewers.size
    })
    .toBe(1)
})

test('on the next day, a viewed post is reported again for that day’s missions, but nobody is told twice of a profile view', async () => {
  const { queuePostView, flushPostViews } = await import('./postViewBeacon')
  const { queueProfileView, flushProfileViews } = await import('#/discovery/deck/profileViewBeacon')
  const { noteServerTime } = await import('#/core/clock/serverClock')
  const author = server.standIn.world.addUser()
  const post = publish(author)
  queuePostView(post.id)
  queueProfileView(author.id)
  noteServerTime(Date.now() + DAY, 0)
  for (let k = 0; k < 2; k++) queuePostView(post.id)
  queueProfileView(author.id)
  flushProfileViews()
  flushPostViews()
  await expect.poll(() => sent('/posts/views').flatMap(({ body }) => body.ids)).toEqual([post.id, post.id])
  expect(sent('/views').flatMap(({ body }) => body.ids)).toEqual([author.id])
})

test('what the user viewed while invisible isn’t reported after their Gold has ended', async () => {
  const { queuePostView, flushPostViews } = await import('./postViewBeacon')
  const { usePrivacyStore } = await import('#/account/privacyStore')
  const { useWalletStore } = await import('#/rewards/walletStore')
  const [before, after] = [publish(server.standIn.world.addUser()), publish(server.standIn.world.addUser())]
  useWalletStore.setState({ gold: true })
  usePrivacyStore.getState().setInvisible(true)
  queuePostView(before.id)
  useWalletStore.getState().endGold()
  queuePostView(after.id)
  flushPostViews()
  await expect.poll(() => sent('/posts/views').flatMap(({ body }) => body.ids)).toEqual([after.id])
})

test('on a new phone, earlier views don’t count as new', async () => {
  const { usePostViewsStore, newViewsSince } = await import('./postViewsStore')
  const { loadMyPosts } = await import('./loadMyPosts')
  const ownPost = publish(user)
  for (let k = 0; k < 3; k++) ownPost.viewers.add(server.standIn.world.addUser().id)
  const fresh = (views: number) => newViewsSince(usePostViewsStore.getState().seen, ownPost.id, views)
  expect(fresh(3)).toBe(0)
  await loadMyPosts(true)
  expect([fresh(3), fresh(5)]).toEqual([0, 2])
})

test('new views show, although the count was higher before some viewers deleted their accounts', async () => {
  const { usePostViewsStore, newViewsSince } = await import('./postViewsStore')
  for (const views of [10, 8]) usePostViewsStore.getState().markSeen(7, views)
  expect(newViewsSince(usePostViewsStore.getState().seen, 7, 9)).toBe(1)
})

test('the list of viewed posts is empty for the next user, and unsent views are dropped', async () => {
  const { queuePostView, flushPostViews } = await import('./postViewBeacon')
  const [seen, unsent] = [publish(server.standIn.world.addUser()), publish(server.standIn.world.addUser())]
  queuePostView(seen.id)
  flushPostViews()
  await expect.poll(() => seen.viewers.size).toBe(1)
  queuePostView(unsent.id)
  await server.signIn()
  queuePostView(seen.id)
  flushPostViews()
  await expect.poll(() => seen.viewers.size).toBe(2)
  expect(unsent.viewers.size).toBe(0)
})

test('a member who browses invisibly counts among a post’s viewers, but isn’t listed', async () => {
  const { queuePostView, flushPostViews } = await import('./postViewBeacon')
  const author = server.standIn.world.addUser()
  const seen = publish(author)
  const settings = { privacy: { invisible: true } }
  await server.signIn(server.standIn.world.addUser({ me: { gold_until: Date.now() + 1e6, settings } }))
  queuePostView(seen.id)
  flushPostViews()
  await expect.poll(() => seen.viewers.size).toBe(1)
  await server.signIn(author)
  const { apiRequest } = await import('#/core/net/request/apiClient')
  expect(await apiRequest(`/posts/${seen.id}/viewers`)).toMatchObject({ data: [] })
})

test('messages seen in two conversations are sent in two requests', async () => {
  const { queueMessageSeen, flushMessageSeen } = await import('#/messages/thread/seenMessages')
  for (const [conversation, id] of [
    [1, 11],
    [2, 21],
    [1, 12],
  ] as const)
    queueMessageSeen(conversation, id)
  flushMessageSeen()
  await expect.poll(() => sent('/conversations/2/messages/seen').map(({ body }) => body.ids)).toEqual([[21]])
  await expect.poll(() => sent('/conversations/1/messages/seen').map(({ body }) => body.ids)).toEqual([[11, 12]])
})

/** The app waits before it sends a like. The returned function sends it at once. */
async function likeWithoutPause(id: number) {
  const { usePostActions } = await import('./postActions')
  const { cachedPost } = await import('./postRecords')
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  return () => {
    usePostActions.getState().toggleLike(id, cachedPost(id)?.liked ?? false)
    void sendQueuedWrites()
  }
}

test('a post’s author doesn’t learn of a like that is taken back at once', async () => {
  const post = publish(server.standIn.world.addUser())
  const { usePostActions } = await import('./postActions')
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  for (let tap = 0; tap < 2; tap++) usePostActions.getState().toggleLike(post.id, false)
  await sendQueuedWrites()
  expect(sent(`/posts/${post.id}/like`).map(({ method }) => method)).toEqual(['DELETE'])
})

test('after several quick likes and unlikes, the app and the server have the last state', async () => {
  const { usePostActions, isLikedNow, likesNow, sharesNow } = await import('./postActions')
  const post = publish(server.standIn.world.addUser())
  const shown = { id: post.id, liked: false, likes: 0, shares: 3 }
  const actions = usePostActions.getState()
  const tapLike = await likeWithoutPause(post.id)
  const letGo = server.standIn.hold('POST /posts/:id/like')
  for (const expected of [true, false, true]) {
    tapLike()
    expect([isLikedNow(usePostActions.getState(), shown), likesNow(usePostActions.getState(), shown)]).toEqual([expected, Number(expected)])
  }
  letGo()
  await expect.poll(() => post.likes.size).toBe(1)
  tapLike()
  await expect.poll(() => post.likes.size).toBe(0)
  tapLike()
  await expect.poll(() => sent(`/posts/${post.id}/like`).map(({ method }) => method)).toEqual(['POST', 'DELETE', 'POST'])

  const countAfter = (...threads: number[]) => {
    actions.markShared(post.id, 3, threads)
    return sharesNow(usePostActions.getState(), shown)
  }
  expect([countAfter(7, 9), countAfter(7), countAfter(11)]).toEqual([5, 5, 6])
  actions.shareOut(post.id, 3)
  expect(sharesNow(usePostActions.getState(), shown)).toBe(7)
  // The response has the exact number.
  await expect.poll(() => sharesNow(usePostActions.getState(), { ...shown, shares: 0 })).toBe(1)
  actions.toggleLike(-2, false)
  expect(isLikedNow(usePostActions.getState(), { id: -2, liked: false })).toBe(true)
  expect(sent('/posts/-2/like')).toEqual([])
})

test('a like is counted once, also after the feed was reloaded', async () => {
  const post = publish(server.standIn.world.addUser({ name: 'Reza' }))
  for (let k = 0; k < 20; k++) post.likes.add(server.standIn.world.addUser().id)
  const { useExploreFeedStore } = await import('./feed/exploreFeed')
  const { usePostActions, isLikedNow, likesNow } = await import('./postActions')
  const { cachedPost } = await import('./postRecords')
  const shown = () => [
    isLikedNow(usePostActions.getState(), cachedPost(post.id)!),
    likesNow(usePostActions.getState(), cachedPost(post.id)!),
  ]
  const tapLike = await likeWithoutPause(post.id)
  const { load } = useExploreFeedStore.getState()
  const { useActivityLog } = await import('#/people/activityLog')
  await load()
  for (const [liked, likes] of [
    [true, 21],
    [false, 20],
  ] as const) {
    tapLike()
    expect(shown()).toEqual([liked, likes])
    const entry = { kind: 'post.like', route: `/post/${post.id}` }
    expect(useActivityLog.getState().entries).toMatchObject(liked ? [entry] : [])
    // The server may or may not have received the like at this point.
    await load()
    expect(shown()).toEqual([liked, likes])
    await expect.poll(() => post.likes.size).toBe(likes)
    await load()
    expect(shown()).toEqual([liked, likes])
  }
  const letGo = server.standIn.hold('GET /explore')
  const loading = load()
  await letGo.reached
  tapLike()
  await expect.poll(() => post.likes.size).toBe(21)
  letGo()
  await loading
  expect(shown()).toEqual([true, 21])
  await load()
  // On another phone.
  post.likes.delete(user.id)
  await load()
  expect(shown()).toEqual([false, 20])
  tapLike()
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  await expect.poll(queuedKinds).toEqual([])
  // The same, before this phone has read the post again.
  post.likes.delete(user.id)
  await load()
  expect(shown()).toEqual([false, 20])
})

test('a like that is taken back on a slow line doesn’t return when the post is read meanwhile', async () => {
  const post = publish(server.standIn.world.addUser())
  const { findPost, reloadPost } = await import('./loadPost')
  const { usePostActions, isLikedNow } = await import('./postActions')
  const { cachedPost } = await import('./postRecords')
  await findPost(post.id)
  const isLiked = () => isLikedNow(usePostActions.getState(), cachedPost(post.id)!)
  const tapLike = await likeWithoutPause(post.id)
  const letRecordGo = server.standIn.hold('GET /posts/:id')
  const reading = reloadPost(post.id)
  await letRecordGo.reached
  const letLikeGo = server.standIn.hold('POST /posts/:id/like')
  tapLike()
  await letLikeGo.reached
  tapLike()
  letRecordGo()
  // The first record is from before the like, the second from before it was taken back.
  for (const read of [() => reading, () => reloadPost(post.id)]) {
    await read()
    expect(isLiked()).toBe(false)
  }
  letLikeGo()
  await expect.poll(() => post.likes.size).toBe(0)
  expect(isLiked()).toBe(false)
})

test('a like given offline still shows after a restart, and hidden posts stay hidden', async () => {
  const [liked, hidden] = [publish(server.standIn.world.addUser()), publish(server.standIn.world.addUser())]
  const before = await import('./postActions')
  server.standIn.trouble({ on: 'POST /posts/:id/like', drop: 'before', times: 9 })
  before.usePostActions.getState().like(liked.id, false)
  const { useHiddenPosts } = await import('./hiddenPosts')
  useHiddenPosts.getState().hide(hidden.id)
  await expect.poll(() => hidden.hidden.size).toBe(1)
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { isLikedNow, usePostActions } = await import('./postActions')
  const { findPost } = await import('./loadPost')
  const { isVisible } = await import('./visiblePosts')
  expect(isLikedNow(usePostActions.getState(), (await findPost(liked.id))!)).toBe(true)
  expect([isVisible((await findPost(liked.id))!), isVisible((await findPost(hidden.id))!)]).toEqual([true, false])
})

test.each([
  ['whose options have changed', { options: ['Left', 'Right'] }, 'Left', undefined],
  ['whose question has changed', { question: 'Where from?' }, 'Right', undefined],
  ['that was already given on another phone', null, 'Right', 1],
] as const)('a vote %s isn’t counted', async (_, changes, option, mine) => {
  const vote = { question: 'Where to?', options: ['Right', 'Left'], votes: new Map<number, number>(), closes_at: null }
  const post = publishPost(server.standIn.world, server.standIn.world.addUser(), { media: [], caption: '', vote })
  const { findPost } = await import('./loadPost')
  const { usePostActions } = await import('./postActions')
  const { cachedPost } = await import('./postRecords')
  await findPost(post.id)
  if (changes) Object.assign(vote, changes)
  else vote.votes.set(user.id, 1)
  usePostActions.getState().vote(post.id, 0)
  await expect.poll(() => usePostActions.getState().voted).toEqual({})
  expect([cachedPost(post.id)!.vote!.options[0]!.label, vote.votes.get(user.id)]).toEqual([option, mine])
  expect(sent(`/posts/${post.id}/vote`)).toEqual([])
})

test('a vote is sent again if the poll came without its options', async () => {
  const vote = { question: 'Where to?', options: ['Right', 'Left'], votes: new Map<number, number>(), closes_at: null }
  const post = publishPost(server.standIn.world, server.standIn.world.addUser(), { media: [], caption: '', vote })
  const { findPost } = await import('./loadPost')
  const { usePostActions } = await import('./postActions')
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  await findPost(post.id)
  server.standIn.trouble({ on: 'GET /posts/:id', drop: 'lists' })
  usePostActions.getState().vote(post.id, 0)
  await sendQueuedWrites()
  await sendQueuedWrites()
  expect([...vote.votes.values()]).toEqual([0])
  expect(usePostActions.getState().tally[post.id]).toEqual({ counts: [1, 0], total: 1 })
})

test('a refused vote is taken back, and the user learns why', async () => {
  const vote = { question: 'Where to?', options: ['Right', 'Left'], votes: new Map<number, number>(), closes_at: Date.now() - 1 }
  const post = publishPost(server.standIn.world, server.standIn.world.addUser(), { media: [], caption: '', vote })
  const { findPost } = await import('./loadPost')
  const { usePostActions } = await import('./postActions')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  ;(await import('#/core/i18n/locale')).setLocale('en')
  await findPost(post.id)
  server.standIn.trouble({ on: 'POST /posts/:id/vote', status: 422 })
  usePostActions.getState().vote(post.id, 0)
  await expect.poll(currentAlert).toMatchObject({ title: 'Your vote wasn’t counted', body: 'This poll has closed' })
  expect(usePostActions.getState().voted).toEqual({})
})

test('a person who was blocked meanwhile isn’t told of a like or a comment that waited for the network', async () => {
  // The app would send both again by itself.
  withoutTimeout((await import('#/core/net/writing/unsentQueues')).RETRY_PAUSES[0]!)
  const author = server.standIn.world.addUser()
  const post = publish(author)
  const { findPost } = await import('./loadPost')
  const { usePostActions } = await import('./postActions')
  const { unsentCommentData, useCommentsStore } = await import('./comments/commentsStore')
  const { useBlocksStore } = await import('#/people/blocksStore')
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  await findPost(post.id)
  for (const on of ['POST /posts/:id/like', 'POST /comments']) server.standIn.trouble({ on, drop: 'before' })
  usePostActions.getState().like(post.id, false)
  const me = { id: user.id, username: 'me', name: 'Me', avatar: '', fallback: '', gold: false, seal: null }
  useCommentsStore.getState().write(post.id, { body: 'Lovely', parent: null, author: me })
  const line = () => Object.values(useCommentsStore.getState().threads[post.id]!.by)[0]
  await expect.poll(() => [sent(`/posts/${post.id}/like`).length, line()?.send]).toEqual([1, 'failed'])
  useBlocksStore.getState().block(author.id)
  await sendQueuedWrites()
  expect([post.likes.size, usePostActions.getState().liked, localStorage.getItem('kv.writes')?.includes('post.like')]).toEqual([
    0,
    {},
    false,
  ])
  // Its response was lost, so it is looked for on the server.
  await expect.poll(() => unsentCommentData.count()).toBe(0)
})

test('posts load while the server is still processing a block', async () => {
  const { world } = server.standIn
  const post = publish(world.addUser())
  const { renewPost } = await import('./loadPost')
  const { blockNews, useBlocksStore } = await import('#/people/blocksStore')
  const letGo = server.standIn.hold('POST /blocks')
  useBlocksStore.getState().block(world.addUser().id)
  await letGo.reached
  expect(await Promise.race([renewPost(post.id), blockNews.send()])).toMatchObject({ id: post.id })
  letGo()
})

test('a post that its author has deleted disappears, and one from the archive can return', async () => {
  const post = publish(server.standIn.world.addUser({ name: 'Reza' }))
  const { findPost, renewPost } = await import('./loadPost')
  const { fetchExplorePage } = await import('./feed/exploreFeed')
  const { cachedPosts } = await import('./postRecords')
  const { logActivity, useActivityLog } = await import('#/people/activityLog')
  await findPost(post.id)
  for (const query of ['', '?c=1']) logActivity({ kind: 'post.like', subject: 'Its caption', route: `/post/${post.id}${query}` })
  for (const read of [() => renewPost(post.id), () => fetchExplorePage(null)]) {
    postsOf(server.standIn.world).delete(post.id)
    expect([await renewPost(post.id), cachedPosts([post.id])]).toEqual([null, []])
    postsOf(server.standIn.world).set(post.id, post)
    await read()
    expect(cachedPosts([post.id])).toHaveLength(1)
  }
  expect(useActivityLog.getState().entries.map(({ subject }) => subject)).not.toContain('Its caption')
})
