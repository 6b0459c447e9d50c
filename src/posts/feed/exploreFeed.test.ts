import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { DAY } from '#/lib/time'
import { postsOf, publishPost } from '../../../dev/server/routes/posts'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const media = [{ id: 1, kind: 'photo', src: '/a.webp' }]

/** Sixty posts by another user, read by one who has just signed in. */
beforeEach(async () => {
  vi.resetModules()
  server.standIn.world.dataOf('posts', () => new Map()).clear()
  const reza = server.standIn.world.addUser({ name: 'Reza' })
  for (let k = 0; k < 60; k++) publishPost(server.standIn.world, reza, { caption: `${k}`, media, at: 1_700_000_000_000 - k })
  await server.signIn()
})

const loadFeed = async () => {
  const { useExploreFeedStore } = await import('./exploreFeed')
  const feed = useExploreFeedStore.getState
  const { cachedPosts } = await import('../postRecords')
  const posts = () => cachedPosts(feed().blocks?.[0]?.ids ?? [])
  return { feed, posts }
}

test('if the first page comes without content, it is requested again automatically', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { feed, posts } = await loadFeed()
  const { retryLoadingFeed } = await import('./exploreFeed')
  server.standIn.trouble({ on: 'GET /explore', status: 200, body: null })
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('removeEventListener', () => {})
  const reading = retryLoadingFeed(() => true)
  await vi.waitFor(() => expect(feed().failed).toBe(true), { interval: 5 })
  await vi.advanceTimersByTimeAsync(3000)
  vi.useRealTimers()
  expect([await reading, posts().length]).toEqual([true, 24])
  vi.unstubAllGlobals()
})

test('pages follow each other without a gap', async () => {
  const { feed, posts } = await loadFeed()
  await Promise.all([feed().load(), feed().load()])
  expect(posts()).toHaveLength(24)
  await Promise.all([feed().more('feed'), feed().more('feed')])
  expect(posts()).toHaveLength(48)
  await feed().more('feed')
  await feed().more('feed')
  expect(posts().map(({ caption }) => Number(caption))).toEqual(Array.from({ length: 60 }, (_, k) => k))
})

test('the feed begins with the same post all day, even if the user has viewed it, and with another one on the next day', async () => {
  const { feed, posts } = await loadFeed()
  const { queuePostView, flushPostViews } = await import('../postViewBeacon')
  const firstAfterLoad = async () => {
    await feed().load()
    return posts()[0]!
  }
  const { id } = await firstAfterLoad()
  queuePostView(id)
  flushPostViews()
  await expect.poll(() => postsOf(server.standIn.world).get(id)!.viewers.size).toBe(1)
  expect((await firstAfterLoad()).caption).toBe('0')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + DAY })
  onTestFinished(() => void vi.useRealTimers())
  expect((await firstAfterLoad()).caption).toBe('1')
})

test('a page that fails is reported, and the next call loads it', async () => {
  const { feed, posts } = await loadFeed()
  await feed().load()
  server.standIn.trouble({ on: 'GET /explore', status: 503 })
  expect([await feed().more('feed'), posts().length]).toEqual([false, 24])
  expect([await feed().more('feed'), posts().length]).toEqual([true, 48])
})

test('a page of the old feed isn’t added to one that was reloaded meanwhile', async () => {
  const { feed, posts } = await loadFeed()
  await feed().load()
  await feed().more('feed')
  const late = feed().more('feed')
  await feed().load()
  await late
  expect(posts()).toHaveLength(24)
})

test('while the feed is loaded again, its next page isn’t requested in vain', async () => {
  const { feed, posts } = await loadFeed()
  await feed().load()
  await feed().more('feed')
  const letGo = server.standIn.hold('GET /explore')
  const again = feed().load()
  await letGo.reached
  const next = feed().more('feed')
  letGo()
  await Promise.all([again, next])
  expect(posts()).toHaveLength(48)
})

test('a failed refresh leaves the feed as it was', async () => {
  const { feed, posts } = await loadFeed()
  await feed().load()
  server.standIn.trouble({ on: 'GET /explore', status: 503 })
  await feed().load()
  expect([posts().length, feed().failed, feed().loading]).toEqual([24, true, false])
})

test('an old feed isn’t replaced once the user has scrolled down, but at the next return to its top', async () => {
  const { feed, posts } = await loadFeed()
  const { useExploreFeedStore } = await import('./exploreFeed')
  await feed().load()
  await feed().more('feed')
  const at = Date.now() - 3_600_000
  useExploreFeedStore.setState({ at })
  let isAtTop = true
  const letGo = server.standIn.hold('GET /explore')
  const late = feed().loadIfOld(() => isAtTop)
  await letGo.reached
  isAtTop = false
  letGo()
  await late
  expect([posts().length, feed().at]).toEqual([48, at])
  await feed().loadIfOld(() => true)
  expect(posts()).toHaveLength(24)
})

test('a post that was opened on its own is followed by the whole feed, with the posts that the user has already looked at last', async () => {
  const { feed, posts } = await loadFeed()
  const { relatedPosts } = await import('./relatedPosts')
  const { queuePostView } = await import('../postViewBeacon')
  await feed().load()
  const [first, ...others] = posts().map(({ id }) => id)
  for (const id of others) queuePostView(id)
  const list = [first!]
  for (let pages = 0; pages < 3; pages++) list.push(...(await relatedPosts(list)))
  expect(list).toHaveLength(60)
  expect(new Set(list.slice(-23))).toEqual(new Set(others))
  expect(await relatedPosts(list)).toEqual([])
})
