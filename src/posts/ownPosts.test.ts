import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { HOUR, pause, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { Upload } from '../../dev/phones'
import { postsOf, publishPost } from '../../dev/server/routes/posts'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'
import type { Post } from './post'

vi.stubGlobal('XMLHttpRequest', Upload)
const server = standInForTests()
let user: User
beforeEach(async () => {
  vi.resetModules()
  user = server.standIn.world.addUser()
  await server.signIn(user)
})

/** Creates a post of the user on the server, and a copy of it that is only on this phone. */
async function createOwnPost() {
  const { id } = publishPost(server.standIn.world, user, { media: [], caption: 'mine' })
  const { findPost } = await import('./loadPost')
  const post = (await findPost(id))!
  const { useCountsStore } = await import('#/account/countsStore')
  useCountsStore.getState().set({ views: 0, likes: 0, friends: 0, posts: 5, followers: 0, following: 0 })
  return { post, local: { ...post, id: -3 } satisfies Post, posts: () => useCountsStore.getState().counts!.posts }
}
const isThere = (id: number) => postsOf(server.standIn.world).has(id)

test('a post that returns from the archive is visible again', async () => {
  const { changePost } = await import('./ownPosts')
  const { isVisible } = await import('./visiblePosts')
  const { cachedPost } = await import('./postRecords')
  const { post, posts } = await createOwnPost()
  const away = (await changePost(post, { archived: true }))!
  expect([isVisible(cachedPost(post.id)!), posts()]).toEqual([false, 4])
  const back = (await changePost(away, { archived: false }))!
  expect([isVisible(cachedPost(post.id)!), posts()]).toEqual([true, 5])
  server.standIn.trouble({ on: 'PATCH /posts/:id', status: 503, times: 3 })
  expect(await changePost(back, { allowComments: false })).toBeNull()
})

test('a post is only gone if the server confirms it', async () => {
  const { deletePost } = await import('./compose/uploadQueue')
  const { post, posts } = await createOwnPost()
  server.standIn.trouble({ on: 'DELETE /posts/:id', status: 503, times: 3 })
  expect([await deletePost(post.id), isThere(post.id), posts()]).toEqual([false, true, 5])
  expect([await deletePost(post.id), isThere(post.id), posts()]).toEqual([true, false, 4])
})

test('a post disappears if it was deleted, although every response was lost, and the posts are counted again', async () => {
  const { deletePost } = await import('./compose/uploadQueue')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { provideSessionSync } = await import('#/core/session/resync')
  const { post } = await createOwnPost()
  useLocalPosts.setState({ ids: [post.id] })
  const refresh = vi.fn(async () => {})
  provideSessionSync({ resync: refresh, refresh })
  server.standIn.trouble({ on: 'DELETE /posts/:id', drop: 'after', times: 9 })
  expect([await deletePost(post.id), myPosts().length]).toEqual([false, 1])
  await expect.poll(myPosts).toEqual([])
  await expect.poll(() => refresh.mock.calls.length).toBe(1)
})

test.each([
  ['was never sent is gone', false, { isGone: true, phases: [], listed: 0 }],
  ['may have arrived stays in the list until that is known', true, { isGone: false, phases: ['stuck'], listed: 1 }],
])('a deleted post whose upload %s', async (_, isUnsure, then) => {
  server.standIn.trouble({ on: 'POST /posts', drop: 'after', times: 9 })
  const { RETRY_PAUSES } = await import('#/core/net/writing/unsentQueues')
  RETRY_PAUSES.fill(20)
  const { deletePost } = await import('./compose/uploadQueue')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { local } = await createOwnPost()
  useLocalPosts.getState().addUnsent(local)
  const input = { frames: [], caption: 'mine', tags: [] }
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'failed', isUnsure, input } as never] })
  const isGone = await deletePost(local.id)
  expect({ isGone, phases: useUploadJobsStore.getState().jobs.map(({ phase }) => phase), listed: myPosts().length }).toEqual(then)
  // Once the server answers, nothing is left of it, although the user does nothing more.
  server.standIn.endTroubles()
  await expect.poll(myPosts).toEqual([])
  expect([...postsOf(server.standIn.world).values()].filter(({ author }) => author === user.id)).toHaveLength(1)
})

test('a post at which the server always fails isn’t uploaded at each return, neither to publish nor to delete it', async () => {
  server.standIn.trouble({ on: 'POST /posts', status: 500, times: 99 })
  const { RETRY_PAUSES } = await import('#/core/net/writing/unsentQueues')
  RETRY_PAUSES.fill(1)
  const { deletePost, resumeUploads } = await import('./compose/uploadQueue')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { useLocalPosts } = await import('./localPosts')
  const { local } = await createOwnPost()
  useLocalPosts.getState().addUnsent(local)
  const input = { frames: [], caption: 'mine', tags: [] }
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'sending', input } as never] })
  const uploads = () => server.standIn.calls.filter(({ method, path }) => method === 'POST' && path.endsWith('/posts')).length
  const phase = () => useUploadJobsStore.getState().jobs[0]?.phase
  await resumeUploads()
  await expect.poll(phase).toBe('failed')
  await resumeUploads()
  expect([uploads(), await deletePost(local.id)]).toEqual([5, false])
  await expect.poll(() => [uploads(), phase()]).toEqual([10, 'stuck'])
  await resumeUploads()
  await pause(100)
  expect([uploads(), phase()]).toEqual([11, 'stuck'])
})

test('a post that couldn’t be sent for more than a day waits for a tap, because it may no longer be true', async () => {
  const { resumeUploads, retryUpload } = await import('./compose/uploadQueue')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { useLocalPosts } = await import('./localPosts')
  const { local } = await createOwnPost()
  useLocalPosts.getState().addUnsent(local)
  const input = { frames: [], caption: 'I am at your door', tags: [] }
  useUploadJobsStore.setState({ jobs: [{ id: 'a', at: Date.now() - 25 * HOUR, localId: local.id, phase: 'sending', input } as never] })
  const captions = () => [...postsOf(server.standIn.world).values()].flatMap(({ author, caption }) => (author === user.id ? caption : []))
  const phase = () => useUploadJobsStore.getState().jobs[0]?.phase
  await resumeUploads()
  expect([phase(), captions()]).toEqual(['failed', ['mine']])
  retryUpload('a')
  await expect.poll(phase).toBe('done')
  expect(captions()).toEqual(['mine', 'I am at your door'])
})

test('a post that arrived while the user was looking at it is deleted on the server', async () => {
  const { deletePost } = await import('./compose/uploadQueue')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { post, local } = await createOwnPost()
  useLocalPosts.getState().addUnsent(local)
  useLocalPosts.getState().replace(local.id, post)
  expect([await deletePost(local.id), isThere(post.id), myPosts()]).toEqual([true, false, []])
})

test('a late list of the user’s own posts doesn’t undo later changes, and doesn’t lose a post that has just arrived', async () => {
  const { deletePost } = await import('./compose/uploadQueue')
  const { changePost } = await import('./ownPosts')
  const { editPost } = await import('./compose/editPost')
  const { loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { post, local } = await createOwnPost()
  const loadLate = async (meanwhile: () => unknown) => {
    const letGo = server.standIn.hold('GET /users/:id/posts')
    const read = loadMyPosts(true)
    await letGo.reached
    await meanwhile()
    letGo()
    await read
    return myPosts().map(({ caption, archived }) => [caption, !!archived])
  }
  expect(await loadLate(() => editPost(post, { caption: 'better' }))).toEqual([['better', false]])
  expect(await loadLate(() => changePost(post, { archived: true }))).toEqual([['better', true]])
  expect(await loadLate(() => changePost({ ...post, archived: true }, { archived: false }))).toEqual([['better', false]])
  expect(await loadLate(() => deletePost(post.id))).toEqual([])
  useLocalPosts.getState().addUnsent(local)
  const { noteChange } = await import('#/core/net/request/topics')
  const arrived = await loadLate(() => {
    const { id } = publishPost(server.standIn.world, user, { media: [], caption: 'new' })
    // As an upload does.
    noteChange('posts')
    useLocalPosts.getState().replace(local.id, { ...post, id })
  })
  expect(arrived).toHaveLength(1)
})

test('an edit whose response was lost is in the post’s history once, although the user saves it again', async () => {
  const { editPost } = await import('./compose/editPost')
  const { post } = await createOwnPost()
  const save = (caption: string) => editPost(post, { caption })
  const edits = () => postsOf(server.standIn.world).get(post.id)!.edits!.length
  server.standIn.trouble({ on: 'PATCH /posts/:id', drop: 'after', times: 3 })
  expect(await save('better')).toEqual({ ok: false, why: 'unsure' })
  expect([await save('better'), edits()]).toEqual([{ ok: true }, 1])
  for (const caption of ['mine', 'better']) await save(caption)
  expect([postsOf(server.standIn.world).get(post.id)!.caption, edits()]).toEqual(['better', 3])
})

test('a caption can be chosen again after another one, although its first response was lost', async () => {
  const { editPost } = await import('./compose/editPost')
  const { post } = await createOwnPost()
  server.standIn.trouble({ on: 'PATCH /posts/:id', drop: 'after', times: 3 })
  await Promise.all(['mine', 'better'].map((caption) => editPost(post, { caption })))
  await editPost(post, { caption: 'mine' })
  expect(postsOf(server.standIn.world).get(post.id)!.caption).toBe('mine')
})

test('the user’s own posts stay in the list when its first page is loaded again', async () => {
  const { loadMoreMyPosts, loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const publish = (at: number) => publishPost(server.standIn.world, user, { media: [], caption: '', at }).id
  const ids = Array.from({ length: 60 }, (_, k) => publish(k)).reverse()
  await loadMyPosts(true)
  await loadMoreMyPosts()
  ids.unshift(publish(60))
  postsOf(server.standIn.world).delete(ids.splice(3, 1)[0]!)
  await loadMyPosts(true)
  expect(myPosts().map(({ id }) => id)).toEqual(ids.slice(0, 48))
  await loadMoreMyPosts()
  expect([myPosts().map(({ id }) => id), useLocalPosts.getState().cursor]).toEqual([ids, null])
})

test('a post whose response was lost is in the list once, as an upload', async () => {
  const { loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { post, local } = await createOwnPost()
  const ids = () => myPosts().map(({ id }) => id)
  await loadMyPosts(true)
  useLocalPosts.getState().addUnsent(local)
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'failed', isUnsure: true } as never] })
  // An earlier post with the same text stays.
  const { id } = publishPost(server.standIn.world, user, { media: [], caption: 'mine' })
  await loadMyPosts(true)
  expect(ids()).toEqual([local.id, post.id])
  // A later one has arrived first.
  const later = { ...post, id: publishPost(server.standIn.world, user, { media: [], caption: 'later' }).id }
  useLocalPosts.getState().addUnsent({ ...later, id: -4 })
  useLocalPosts.getState().replace(-4, later)
  await loadMyPosts(true)
  expect(ids()).toEqual([local.id, later.id, post.id])
  useLocalPosts.getState().replace(local.id, { ...post, id })
  expect(ids()).toEqual([id, later.id, post.id])
})

test('of a user’s first two posts, the one whose response was lost is listed once, although the later one has arrived', async () => {
  const { loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { post, local } = await createOwnPost()
  useLocalPosts.getState().addUnsent(local)
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'waiting', isUnsure: true } as never] })
  const later = { ...post, id: publishPost(server.standIn.world, user, { media: [], caption: 'later' }).id }
  useLocalPosts.getState().addUnsent({ ...later, id: -4 })
  useLocalPosts.getState().replace(-4, later)
  await loadMyPosts(true)
  expect(myPosts().map(({ id }) => id)).toEqual([local.id, later.id])
})

test('own posts load even if the phone’s database never responds', async () => {
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  onTestFinished(() => void vi.unstubAllGlobals())
  withoutTimeout(10 * SECOND)
  const { loadMyPosts } = await import('./loadMyPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { post } = await createOwnPost()
  void loadMyPosts()
  await expect.poll(() => myPosts().map(({ id }) => id)).toEqual([post.id])
})

test('after a restart, an older post that looks like an upload without a response stays in the list', async () => {
  const { loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { post, local } = await createOwnPost()
  await loadMyPosts(true)
  useLocalPosts.setState({ ids: [] })
  useLocalPosts.getState().addUnsent(local)
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'working', isUnsure: true } as never] })
  await loadMyPosts(true)
  expect(myPosts().map(({ id }) => id)).toEqual([local.id, post.id])
})

test.each([
  ['are read for the first time', false, 32],
  ['move up to the first page', true, 31],
])('older posts that look like an upload without a response stay in the list when they %s', async (_, isShorter, count) => {
  const { loadMoreMyPosts, loadMyPosts } = await import('./loadMyPosts')
  const { useLocalPosts } = await import('./localPosts')
  const { myPosts } = await import('./localPosts.testing')
  const { useUploadJobsStore } = await import('./compose/uploadJobsStore')
  const { local } = await createOwnPost()
  const publish = (caption: string, at: number) => publishPost(server.standIn.world, user, { media: [], caption, at })
  for (let k = 0; k < 29; k++) publish('mine', k)
  const { id } = publish('newest', Date.now() + 1)
  if (isShorter) {
    await loadMyPosts(true)
    postsOf(server.standIn.world).delete(id)
  }
  useLocalPosts.getState().addUnsent(local)
  useUploadJobsStore.setState({ jobs: [{ id: 'a', localId: local.id, phase: 'failed', isUnsure: true } as never] })
  await loadMyPosts(true)
  await loadMoreMyPosts()
  expect(myPosts()).toHaveLength(count)
})
