import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cutText } from '#/core/text/cutText'
import { DAY, MINUTE, SECOND } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { commentOn, commentsOf, type Post, postsOf, publishPost } from '../../../dev/server/routes/posts'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import { mentionQuery, withMention } from './mentions'

const server = standInForTests()
let post: Post
let user: User
beforeEach(async () => {
  vi.resetModules()
  user = server.standIn.world.addUser()
  await server.signIn(user)
  post = publishPost(server.standIn.world, server.standIn.world.addUser(), { media: [], caption: '' })
})

/** The app would send failed comments again by itself. */
const withoutRetries = async () => withoutTimeout((await import('#/core/net/writing/unsentQueues')).RETRY_PAUSES[0]!)

const author = { id: 1, username: 'me', name: 'Me', avatar: '', fallback: '', gold: false, seal: null }
const written = (body: string) =>
  [...commentsOf(server.standIn.world).values()].filter((comment) => comment.post === post.id && comment.body === body)
const addOthersComment = (body: string, likes = 0) => {
  const { world } = server.standIn
  const comment = commentOn(server.standIn, post, world.addUser(), body)
  for (let k = 0; k < likes; k++) comment.likes.add(-k)
  return comment
}

async function openComments() {
  const { useCommentsStore, shownCommentCount } = await import('./commentsStore')
  await useCommentsStore.getState().open({ id: post.id, top: [], comments: 0 })
  const thread = () => useCommentsStore.getState().threads[post.id]!
  return {
    ...useCommentsStore.getState(),
    thread,
    bodies: () => thread().ids.map((id) => thread().by[id]!.body),
    states: () => thread().ids.map((id) => thread().by[id]!.send),
    count: () => shownCommentCount(thread(), 0),
  }
}

test('a comment whose response was lost is stored once, however often it is sent again', async () => {
  await withoutRetries()
  const { write, retry, states, thread, count } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', drop: 'after', times: 2 })
  server.standIn.trouble({ on: 'POST /comments', status: 429 })
  write(post.id, { body: 'Lovely', parent: null, author, gif: { id: 3, url: 'a', w: 2, h: 1 } })
  expect([states(), count()]).toEqual([['sending'], 1])
  for (let attempt = 0; attempt < 3; attempt++) {
    await expect.poll(states).toEqual(['failed'])
    retry(post.id, thread().ids[0]!)
  }
  await expect.poll(states).toEqual(['ok'])
  expect(thread().ids).toEqual(written('Lovely').map(({ id }) => id))
  expect(thread().by[thread().ids[0]!]!.gif).not.toBeNull()
  expect(count()).toBe(1)
})

test('the activity log leads to a comment that the server has received', async () => {
  const { write } = await openComments()
  const { useActivityLog } = await import('#/people/activityLog')
  write(post.id, { body: 'Lovely', parent: null, author })
  await expect.poll(() => useActivityLog.getState().entries).toHaveLength(1)
  const [id] = written('Lovely').map((comment) => comment.id)
  expect(useActivityLog.getState().entries).toMatchObject([{ subject: 'Lovely', route: `/post/${post.id}?c=1&comment=${id}` }])
  // Comments on samples never leave the phone.
  write(-4, { body: 'Nice', parent: null, author })
  expect(useActivityLog.getState().entries[0]).toMatchObject({ subject: 'Nice' })
})

test('a comment that is deleted after its response was lost isn’t counted, although the post is read meanwhile', async () => {
  await withoutRetries()
  const { write, drop, states, thread, count } = await openComments()
  const { reloadPost } = await import('../loadPost')
  server.standIn.trouble({ on: 'POST /comments', drop: 'after' })
  write(post.id, { body: 'Never mind', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  const letGo = server.standIn.hold('GET /posts/:id/comments')
  drop(post.id, thread().ids[0]!)
  await letGo.reached
  await reloadPost(post.id)
  letGo()
  await expect.poll(() => written('Never mind')[0]!.removed).toBe(true)
  await expect.poll(count).toBe(0)
})

test('an unsent comment is still there after a restart, and is sent and counted once', async () => {
  await withoutRetries()
  const { write, states } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', drop: 'after', times: 2 })
  write(post.id, { body: 'Kept', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const later = await openComments()
  await expect.poll(later.states).toEqual(['failed'])
  later.retry(post.id, later.thread().ids.find((id) => id < 0)!)
  await expect.poll(() => [later.bodies(), later.states(), later.count()]).toEqual([['Kept'], ['ok'], 1])
  expect(written('Kept')).toHaveLength(1)
})

test('a comment that couldn’t be sent after a restart either isn’t shown as being sent', async () => {
  await withoutRetries()
  const { write, states } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', status: 503, times: 9 })
  write(post.id, { body: 'Twice in vain', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { unsentCommentData } = await import('./commentsStore')
  await unsentCommentData.send!()
  const later = await openComments()
  expect(later.states()).toEqual(['failed'])
})

test('a comment that was being sent when the app closed is sent at the next start', async () => {
  const { write } = await openComments()
  const letGo = server.standIn.hold('POST /comments')
  write(post.id, { body: 'On its way', parent: null, author })
  await letGo.reached
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { states } = await openComments()
  await expect.poll(states).toEqual(['ok'])
  expect(written('On its way')).toHaveLength(1)
  letGo()
})

test('a comment that was being sent days ago isn’t sent at the next start, but after a tap', async () => {
  const { write } = await openComments()
  const letGo = server.standIn.hold('POST /comments')
  write(post.id, { body: 'Old news', parent: null, author })
  await letGo.reached
  server.standIn.calls.length = 0
  const stored = localStorage.getItem('kv.writes')!
  localStorage.setItem('kv.writes', stored.replace(/"at":\d+/g, `"at":${Date.now() - 2 * DAY}`))
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { retry, states, thread } = await openComments()
  const { unsentCommentData } = await import('./commentsStore')
  await unsentCommentData.send!()
  const isSent = server.standIn.calls.some(({ path }) => path === '/comments')
  expect([states(), isSent]).toEqual([['failed'], false])
  retry(post.id, thread().ids[0]!)
  await expect.poll(states).toEqual(['ok'])
  letGo()
})

test.each([
  ['was written on another phone since', MINUTE, false],
  ['had just been written on another phone', -SECOND, true],
  ['was written earlier and isn’t loaded', -2 * MINUTE, false],
])('discarding an unsent comment doesn’t delete one with the same text that %s', async (_, at, isLoaded) => {
  const writeElsewhere = () => Object.assign(commentOn(server.standIn, post, user, 'Yes'), { at: Date.now() + at })
  const loaded = isLoaded && writeElsewhere()
  const { write, drop, states, thread } = await openComments()
  const { unsentCommentData } = await import('./commentsStore')
  server.standIn.trouble({ on: 'POST /comments', drop: 'before', times: 99 })
  write(post.id, { body: 'Yes', parent: null, author })
  await expect.poll(() => states()[0]).toBe('failed')
  const elsewhere = loaded || writeElsewhere()
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * MINUTE)
  onTestFinished(() => void vi.restoreAllMocks())
  drop(post.id, thread().ids[0]!)
  await expect.poll(() => localStorage.getItem('kv.writes')).not.toContain('Yes')
  await unsentCommentData.send!()
  expect(elsewhere.removed).toBe(false)
})

test('a comment that waited while its post was deleted is forgotten, even if its post isn’t opened again', async () => {
  const { write, states } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', drop: 'before', times: 99 })
  write(post.id, { body: 'Too late', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  postsOf(server.standIn.world).delete(post.id)
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { unsentCommentData } = await import('./commentsStore')
  expect(unsentCommentData.count()).toBe(1)
  server.standIn.endTroubles()
  await expect.poll(() => unsentCommentData.count()).toBe(0)
})

test('a waiting comment is withdrawn if another phone has blocked the post’s author, also after a restart', async () => {
  const { write, states } = await openComments()
  await (await import('../loadPost')).findPost(post.id)
  server.standIn.trouble({ on: 'POST /comments', status: 503, times: 99 })
  write(post.id, { body: 'Unheard', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  const { unsentCommentData } = await import('./commentsStore')
  expect(unsentCommentData.count()).toBe(1)
  const { useBlocksStore } = await import('#/people/blocksStore')
  useBlocksStore.getState().addLists({ block: [post.author], mute: [], requestedAt: performance.now() })
  await expect.poll(() => unsentCommentData.count()).toBe(0)
})

test.each([
  ['while it is being sent', undefined],
  ['while it is being sent, even if the response is lost,', 'after'],
] as const)('a comment deleted %s stays deleted', async (_, drop) => {
  const { write, remove, thread, open: read, bodies, count } = await openComments()
  const letGo = server.standIn.hold('POST /comments', { drop })
  write(post.id, { body: 'Oops', parent: null, author })
  await letGo.reached
  await remove(post.id, thread().ids[0]!)
  expect(bodies()).toEqual([])
  letGo()
  await expect.poll(() => written('Oops').map(({ removed }) => removed)).toEqual([true])
  await read({ id: post.id, top: [], comments: 0 })
  expect([bodies().join(), count()]).toEqual(['', 0])
})

test('a second comment with the same text neither hides the first one nor deletes it', async () => {
  const { write, drop, thread, states, open: read, bodies } = await openComments()
  const { world } = server.standIn
  const elsewhere = publishPost(world, world.addUser(), { media: [], caption: '' })
  write(post.id, { body: 'Yes', parent: null, author })
  await expect.poll(states).toEqual(['ok'])
  server.standIn.trouble({ on: 'POST /comments', drop: 'before', times: 3 })
  write(post.id, { body: 'Yes', parent: null, author })
  await expect.poll(states).toEqual(['failed', 'ok'])
  commentOn(server.standIn, elsewhere, user, 'Yes')
  await read({ id: elsewhere.id, top: [], comments: 1 })
  const { useCommentsStore } = await import('./commentsStore')
  expect(useCommentsStore.getState().threads[elsewhere.id]!.ids).toHaveLength(1)
  drop(post.id, thread().ids[0]!)
  await expect.poll(() => localStorage.getItem('kv.writes')).not.toContain('Yes')
  await read({ id: post.id, top: [], comments: 1 })
  expect([bodies(), written('Yes').map(({ removed }) => removed)]).toEqual([['Yes'], [false]])
})

test('an empty response to a new comment counts as lost', async () => {
  const { write, retry, states, thread } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', status: 200, body: {}, times: 99 })
  write(post.id, { body: 'Once', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  server.standIn.endTroubles()
  retry(post.id, thread().ids[0]!)
  await expect.poll(states).toEqual(['ok'])
  expect(written('Once').map(({ id }) => id)).toEqual(thread().ids)
})

test('a refused comment says why, isn’t sent again by itself, and can be put back into the field', async () => {
  const { write, editUnsent, states, thread } = await openComments()
  const { unsentCommentData } = await import('./commentsStore')
  const { commentDraft } = await import('./commentDrafts')
  server.standIn.trouble({ on: 'POST /comments', status: 422 })
  write(post.id, { body: 'Too bold', parent: null, author, gif: { id: 3, url: 'a', w: 2, h: 1 } })
  await expect.poll(states).toEqual(['failed'])
  expect(thread().by[thread().ids[0]!]!.why).toBe('refused')
  await unsentCommentData.send!()
  expect([states(), written('Too bold')]).toEqual([['failed'], []])
  editUnsent(post.id, thread().ids[0]!)
  expect([thread().ids, commentDraft(post.id)]).toMatchObject([[], { text: 'Too bold', gif: { id: 3 } }])
})

test('a reply mentions only the person whose comment it answers', async () => {
  const { answerComment, cancelAnswer, changeCommentDraft, commentDraft } = await import('./commentDrafts')
  const line = (id: number, username: string) => ({ id, author: { ...author, username } }) as never
  answerComment(post.id, line(1, 'sara'))
  changeCommentDraft(post.id, { text: '@sara yes' })
  answerComment(post.id, line(2, 'reza'))
  expect(commentDraft(post.id).text).toBe('@reza yes')
  // Below their own comment, the user answers somebody else.
  answerComment(post.id, { ...(line(3, 'arash') as object), mine: true } as never)
  expect(commentDraft(post.id).text).toBe('yes')
  cancelAnswer(post.id)
  expect(commentDraft(post.id)).toMatchObject({ text: 'yes', answered: null })
})

test('an unsent comment isn’t mixed with a draft that answers somebody', async () => {
  const { answerComment, changeCommentDraft, commentDraft, editComment } = await import('./commentDrafts')
  const line = (id: number, username: string) => ({ id, author: { ...author, username } }) as never
  const unsent = { body: 'Hello' } as never
  answerComment(post.id, line(1, 'sara'))
  changeCommentDraft(post.id, { text: '@sara yes' })
  expect([editComment(post.id, unsent), commentDraft(post.id).text]).toEqual([false, '@sara yes'])
  // A draft that contains only the mention isn't kept.
  changeCommentDraft(post.id, { text: '@sara ' })
  expect([editComment(post.id, unsent), commentDraft(post.id)]).toMatchObject([true, { text: 'Hello', answered: null }])
})

test('a comment that never left the phone is deleted without telling the server', async () => {
  const { write, drop, states, thread } = await openComments()
  server.standIn.trouble({ on: 'POST /comments', drop: 'before' })
  write(post.id, { body: 'Quiet', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  drop(post.id, thread().ids[0]!)
  await expect.poll(() => localStorage.getItem('kv.writes')).not.toContain('Quiet')
  expect(written('Quiet')).toEqual([])
})

test('comments by a blocked user don’t count, whether or not the server leaves them out', async () => {
  const { shownCommentCount } = await import('./commentsStore')
  const blocked = addOthersComment('rude').author
  addOthersComment('kind')
  const { thread } = await openComments()
  const count = (total: number) => shownCommentCount({ ...thread(), total }, 0, ({ author: { id } }) => id === blocked)
  expect([count(2), count(1)]).toEqual([1, 1])
})

test('if comments were closed before a comment arrives, sending fails and the post shows that they are closed', async () => {
  const { write, states } = await openComments()
  const { findPost } = await import('../loadPost')
  const { cachedPost } = await import('../postRecords')
  await findPost(post.id)
  post.allow_comments = false
  write(post.id, { body: 'Late', parent: null, author })
  await expect.poll(() => [states(), cachedPost(post.id)?.allowComments]).toEqual([['failed'], false])
})

test('an empty response doesn’t mean that there are no comments', async () => {
  addOthersComment('there')
  server.standIn.trouble({ on: 'GET /posts/:id/comments', status: 200, body: null })
  const { open: read, thread, bodies } = await openComments()
  expect(thread().status).toBe('error')
  await read({ id: post.id, top: [], comments: 1 })
  expect(bodies()).toEqual(['there'])
})

test('no comments are missing after the user has changed the order and back while a page was loading', async () => {
  for (let k = 0; k < 80; k++) addOthersComment(`${k}`)
  const { more, order, thread } = await openComments()
  await more(post.id)
  const letGo = server.standIn.hold('GET /posts/:id/comments')
  const late = more(post.id)
  await letGo.reached
  await order(post.id, 'new')
  await order(post.id, 'top')
  letGo()
  await late
  while (thread().cursor) await more(post.id)
  expect(thread().ids).toHaveLength(80)
})

test('the response for a previous sort order is ignored, and unsent comments stay', async () => {
  addOthersComment('quiet')
  addOthersComment('loved', 3)
  const { write, order, bodies, states } = await openComments()
  expect(bodies()).toEqual(['loved', 'quiet'])
  server.standIn.trouble({ on: 'POST /comments', status: 503, times: 99 })
  write(post.id, { body: 'mine', parent: null, author })
  await expect.poll(states).toContain('failed')
  const letGo = server.standIn.hold('GET /posts/:id/comments')
  const late = order(post.id, 'new')
  await letGo.reached
  await order(post.id, 'old')
  letGo()
  await late
  expect(bodies()).toEqual(['mine', 'quiet', 'loved'])
})

test('comments that failed to load are loaded later, and what was written meanwhile stays among them', async () => {
  addOthersComment('there')
  server.standIn.trouble({ on: 'GET /posts/:id/comments', status: 503 })
  server.standIn.trouble({ on: 'POST /comments', status: 503, times: 99 })
  const { write, open: read, bodies, states, thread, count } = await openComments()
  write(post.id, { body: 'mine', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  expect([thread().status, count()]).toEqual(['error', 1])
  await read({ id: post.id, top: [], comments: 1 })
  expect([bodies(), count()]).toEqual([['mine', 'there'], 2])
})

test.each([undefined, 503])(
  'a comment that arrives while the others load stays, and they appear too (response status %s)',
  async (status) => {
    addOthersComment('there')
    const letGo = server.standIn.hold('GET /posts/:id/comments', { status })
    const opening = openComments()
    await letGo.reached
    const { useCommentsStore } = await import('./commentsStore')
    useCommentsStore.getState().write(post.id, { body: 'mine', parent: null, author })
    await expect.poll(() => Object.values(useCommentsStore.getState().threads[post.id]!.by).map(({ send }) => send)).toEqual(['ok'])
    letGo()
    const { open: read, bodies } = await opening
    await read({ id: post.id, top: [], comments: 1 })
    expect(bodies().sort()).toEqual(['mine', 'there'])
  },
)

test('after a notification, new comments and replies are found, even if the others were loaded before', async () => {
  const known = addOthersComment('known')
  const { refreshLoaded, expand, bodies, thread } = await openComments()
  await expand(post.id, known.id)
  addOthersComment('new')
  const answer = commentOn(server.standIn, post, server.standIn.world.addUser(), 'answer', known)
  await refreshLoaded(post.id)
  await expand(post.id, known.id)
  expect([bodies(), thread().kids[known.id]]).toEqual([['new', 'known'], [answer.id]])

  const { expandReplies } = await import('./expandedReplies')
  expandReplies(known.id)
  const another = commentOn(server.standIn, post, server.standIn.world.addUser(), 'another', known)
  await refreshLoaded(post.id)
  expect(thread().kids[known.id]).toEqual([answer.id, another.id])
})

test('a comment that arrives while the others load is found', async () => {
  addOthersComment('known')
  const letGo = server.standIn.hold('GET /posts/:id/comments')
  const opening = openComments()
  await letGo.reached
  addOthersComment('new')
  const { useCommentsStore } = await import('./commentsStore')
  await useCommentsStore.getState().refreshLoaded(post.id)
  letGo()
  expect((await opening).bodies()).toHaveLength(2)
})

test('a new comment takes its place without moving the others, which are sorted again when the comments are next opened', async () => {
  addOthersComment('first', 2)
  const second = addOthersComment('second', 1)
  const { refreshLoaded, open: read, bodies } = await openComments()
  for (let k = 0; k < 3; k++) second.likes.add(-k)
  addOthersComment('new')
  await refreshLoaded(post.id)
  expect(bodies()).toEqual(['first', 'new', 'second'])
  await read({ id: post.id, top: [], comments: 0 })
  expect(bodies()).toEqual(['second', 'first', 'new'])
})

test('opening the comments again shows new ones, and keeps the known ones without a response', async () => {
  addOthersComment('old')
  const { open: read, bodies, thread, count } = await openComments()
  addOthersComment('new')
  const again = { id: post.id, top: [], comments: 1 }
  server.standIn.trouble({ on: 'GET /posts/:id/comments', status: 503 })
  await read(again)
  expect([thread().status, bodies()]).toEqual(['ready', ['old']])
  const letGo = server.standIn.hold('GET /posts/:id/comments')
  const reading = read(again)
  await letGo.reached
  expect(bodies()).toEqual(['old'])
  letGo()
  await reading
  expect([bodies(), count()]).toEqual([['new', 'old'], 2])
})

test('comments and replies that the server no longer has disappear when the comments are opened again', async () => {
  const [gone, left] = [addOthersComment('gone'), addOthersComment('left')]
  const reply = commentOn(server.standIn, post, server.standIn.world.addUser(), 'gone reply', left)
  for (const comment of [gone, reply]) comment.at -= MINUTE
  const { open: read, thread, expand } = await openComments()
  await expand(post.id, left.id)
  for (const { id } of [gone, reply]) commentsOf(server.standIn.world).delete(id)
  await read({ id: post.id, top: [], comments: 1 })
  await expand(post.id, left.id)
  expect(Object.keys(thread().by)).toEqual([String(left.id)])
})

test('the count comes from what was requested last: the comments or the record of their post', async () => {
  const { findPost, renewPost } = await import('../loadPost')
  const { cachedPost } = await import('../postRecords')
  await findPost(post.id)
  const { write, count, states } = await openComments()
  addOthersComment('new')
  await renewPost(post.id)
  expect([cachedPost(post.id)!.comments, count()]).toEqual([1, 1])
  const letGo = server.standIn.hold('GET /posts/:id')
  const late = renewPost(post.id)
  await letGo.reached
  write(post.id, { body: 'mine', parent: null, author })
  await expect.poll(states).toEqual(['ok'])
  letGo()
  await late
  expect(count()).toBe(2)
})

test('all replies are loaded, however many there are, also those to a deleted comment', async () => {
  const comment = addOthersComment('question')
  for (let k = 0; k < 45; k++) commentOn(server.standIn, post, user, `${k}`, comment)
  comment.removed = true
  const { expand, thread, count } = await openComments()
  await expand(post.id, comment.id)
  expect([thread().kids[comment.id]!.length, count()]).toEqual([45, 45])
})

test.each([
  ['fails', { status: 503 }, 'error'],
  ['is the first one again', null, 'ready'],
])('replies that have loaded are shown even if their next page %s', async (_, next, status) => {
  const { id } = addOthersComment('question')
  const { expand, thread } = await openComments()
  const first = { status: 200, body: { data: [{ id: 900, parent_id: id, body: 'answer' }], meta: { cursor: '1' } } }
  for (const reply of [first, next ?? first]) server.standIn.trouble({ on: 'GET /posts/:id/comments', ...reply })
  server.standIn.calls.length = 0
  await expand(post.id, id)
  expect([thread().kids[id], thread().kidStatus[id], server.standIn.calls.length]).toEqual([[900], status, 2])
})

test('a like or a deletion that the server refuses is undone', async () => {
  const comment = addOthersComment('stays', 2)
  const { like, remove, thread, count } = await openComments()
  const line = () => thread().by[comment.id]!
  server.standIn.trouble({ on: 'POST /comments/:id/like', status: 403 })
  like(post.id, comment.id)
  expect(line()).toMatchObject({ liked: true, likes: 3 })
  await expect.poll(line).toMatchObject({ liked: false, likes: 2 })
  // Another user's comment on another user's post.
  const removing = remove(post.id, comment.id)
  expect([line().removed, line().body, count()]).toEqual([true, '', 0])
  await removing
  expect(line()).toMatchObject({ removed: false, body: 'stays' })
})

test('a like that never arrived can be taken back', async () => {
  const comment = addOthersComment('stays', 2)
  const { like, thread } = await openComments()
  server.standIn.trouble({ on: 'DELETE /comments/:id/like', status: 404 })
  for (let tap = 0; tap < 2; tap++) like(post.id, comment.id)
  await (await import('#/core/net/writing/writeQueue')).sendQueuedWrites()
  expect(server.standIn.calls.at(-1)?.method).toBe('DELETE')
  expect(thread().by[comment.id]).toMatchObject({ liked: false, likes: 2 })
})

test('a deleted comment leaves the notifications of others and the activity log', async () => {
  const { write, remove, thread, states } = await openComments()
  const { useActivityLog } = await import('#/people/activityLog')
  const notifications = server.standIn.world.dataOf('notifications', () => new Map<number, object[]>())
  const found = () => [notifications.get(post.author)!.length, useActivityLog.getState().entries.length]
  write(post.id, { body: 'Regretted', parent: null, author })
  await expect.poll(states).toEqual(['ok'])
  expect(found()).toEqual([1, 1])
  await remove(post.id, thread().ids[0]!)
  expect(found()).toEqual([0, 0])
})

test('a menu that was opened before the comment arrived still deletes it, likes it and replies to it', async () => {
  const { write, like, remove, open: read, thread, bodies, states } = await openComments()
  const { rowKey } = await import('./commentLine')
  write(post.id, { body: 'Mine', parent: null, author })
  const known = thread().ids[0]!
  await expect.poll(states).toEqual(['ok'])
  await read({ id: post.id, top: [], comments: 1 })
  // The row keeps its key, so a long press on it isn't interrupted.
  expect(rowKey(thread().by[thread().ids[0]!]!)).toBe(known)
  like(post.id, known)
  write(post.id, { body: 'And more', parent: known, author })
  await expect.poll(() => written('Mine')[0]!.likes.size).toBe(1)
  await expect.poll(() => written('And more').map(({ parent }) => parent)).toEqual(written('Mine').map(({ id }) => id))
  await remove(post.id, known)
  expect([bodies(), written('Mine')[0]!.removed]).toEqual([[''], true])
})

test('a new reply comes last, after those that the server has', async () => {
  const comment = addOthersComment('question')
  commentOn(server.standIn, post, server.standIn.world.addUser(), 'first', comment)
  const { expand, write, thread } = await openComments()
  await expand(post.id, comment.id)
  write(post.id, { body: 'second', parent: comment.id, author })
  const answers = () => thread().kids[comment.id]!.map((id) => thread().by[id]!)
  await expect.poll(() => answers().map(({ body, send }) => `${body} ${send}`)).toEqual(['first ok', 'second ok'])
  expect(written('second')[0]!.parent).toBe(comment.id)
})

test('a post that exists only on this phone keeps its comments here', async () => {
  const { useCommentsStore } = await import('./commentsStore')
  const { demoPostById } = await import('../samplePosts')
  server.standIn.calls.length = 0
  const sample = { ...demoPostById(1)!, id: -4 }
  const { open: openThread, write, order } = useCommentsStore.getState()
  await openThread(sample)
  write(-4, { body: 'now', parent: null, author })
  await order(-4, 'new')
  const { ids, by, total } = useCommentsStore.getState().threads[-4]!
  expect(by[ids[0]!]).toMatchObject({ body: 'now', send: 'ok' })
  expect(total).toBe(sample.top.length + sample.top.flatMap(({ replies }) => replies).length + 1)
  expect(server.standIn.calls).toEqual([])
})

test.each([
  ['سلام @', 6, ''],
  ['@sa', 3, 'sa'],
  ['سلام @sara.k خوبی', 12, 'sara.k'],
  ['mail@sara', 9, null],
  ['@sara ', 6, null],
])('the mention that is being typed in «%s»', (text, caret, query) => {
  expect(mentionQuery(text, caret)).toBe(query)
})

test('a username replaces what was typed of it, and the text behind it stays', () => {
  expect(withMention('سلام @sa خوبی؟', 8, 'sara')).toEqual({ text: 'سلام @sara  خوبی؟', caret: 11 })
})

test.each([
  ['short', 10, 'short'],
  ['abc👨‍👩‍👧‍👦d', 6, 'abc'],
  ['abc👨‍👩‍👧‍👦d', 14, 'abc👨‍👩‍👧‍👦'],
  ['می‌روم🇮🇷', 8, 'می‌روم'],
])('«%s» is cut between visible characters', (text, most, left) => {
  expect(cutText(text, most)).toBe(left)
})

test('a comment without an author has an empty name, and invalid comments are left out', async () => {
  const { commentFromWire, commentsFromWire } = await import('./commentLine')
  expect(commentFromWire({ id: 5 })).toMatchObject({ id: 5, body: '', author: { username: '', seal: null }, send: 'ok' })
  expect(commentsFromWire([null, 3, {}, { id: 6 }])).toHaveLength(1)
})

test('a comment from a notification is found however far down it is, and a reply leads to its parent', async () => {
  const comment = addOthersComment('Who knows this place?')
  const answer = commentOn(server.standIn, post, server.standIn.world.addUser(), 'I do', comment)
  for (let k = 0; k < 60; k++) addOthersComment(`Lovely ${k}`, 1)
  const { findInList, thread } = await openComments()
  expect(thread().ids).not.toContain(comment.id)
  expect([await findInList(post.id, answer.id), await findInList(post.id, comment.id), await findInList(post.id, 987_654)]).toEqual([
    comment.id,
    comment.id,
    null,
  ])
  expect(thread().by[answer.id]?.body).toBe('I do')
  // It may be in the part that couldn't be loaded.
  server.standIn.trouble({ on: 'GET /posts/:id/comments', drop: 'before', times: 9 })
  expect(await findInList(post.id, 987_654)).toBeUndefined()
})

test('the comments of a deleted post say so, and not that the server can’t be reached', async () => {
  const { thread, open: again } = await openComments()
  expect(thread().status).toBe('ready')
  postsOf(server.standIn.world).delete(post.id)
  await again({ id: post.id, top: [], comments: 0 })
  expect(thread().status).toBe('gone')
})

test('a comment on a post that was deleted meanwhile doesn’t wait forever', async () => {
  const { thread, write, count } = await openComments()
  const { unsentCommentData } = await import('./commentsStore')
  const { currentAlert } = await import('#/ui/kit/notices/alertStore')
  postsOf(server.standIn.world).delete(post.id)
  write(post.id, { body: 'Too late', parent: null, author })
  await expect.poll(() => thread().status).toBe('gone')
  expect([unsentCommentData.count(), count()]).toEqual([0, 0])
  await expect.poll(currentAlert).toMatchObject({ id: 'comment.gone' })
})

test('a discarded comment whose response was lost isn’t looked for again on a post that is gone', async () => {
  const { write, drop, states, thread } = await openComments()
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  server.standIn.trouble({ on: 'POST /comments', drop: 'after', times: 99 })
  write(post.id, { body: 'Never mind', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  postsOf(server.standIn.world).delete(post.id)
  drop(post.id, thread().ids[0]!)
  expect(localStorage.getItem('kv.writes')).toContain('comment.withdraw')
  await sendQueuedWrites()
  expect(localStorage.getItem('kv.writes')).not.toContain('comment.withdraw')
})

test('neither a refused comment nor a draft keeps waiting for a post that is gone', async () => {
  const { write, states } = await openComments()
  const [{ unsentCommentData }, { changeCommentDraft }] = [await import('./commentsStore'), await import('./commentDrafts')]
  server.standIn.trouble({ on: 'POST /comments', status: 422 })
  write(post.id, { body: 'Refused', parent: null, author })
  await expect.poll(states).toEqual(['failed'])
  await (await import('../loadPost')).findPost(post.id)
  changeCommentDraft(post.id, { text: 'Unfinished' })
  postsOf(server.standIn.world).delete(post.id)
  expect(unsentCommentData.count()).toBe(2)
  await unsentCommentData.send!()
  expect(unsentCommentData.count()).toBe(0)
})

test('a comment with a late response is shown once, whatever is loaded meanwhile, and disappears when it is deleted', async () => {
  const { write, remove, open: read, thread, bodies } = await openComments()
  const letGo = server.standIn.hold('POST /comments')
  write(post.id, { body: 'Slowly', parent: null, author })
  await letGo.reached
  await expect.poll(() => written('Slowly')).toHaveLength(1)
  await read({ id: post.id, top: [], comments: 1 })
  expect(bodies()).toEqual(['Slowly'])
  await remove(post.id, thread().ids[0]!)
  await read({ id: post.id, top: [], comments: 1 })
  expect(bodies()).toEqual([])
  letGo()
  await expect.poll(() => written('Slowly')[0]!.removed).toBe(true)
})
