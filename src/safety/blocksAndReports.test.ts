import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { ApiConversation } from '#/messages/wire'
import { reportsOf } from '../../dev/server/routes/reports'
import { standInForTests } from '../../dev/server/standInForTests'
import { befriend, blocksOf } from '../../dev/server/town/bonds'
import type { User } from '../../dev/server/world'

const server = standInForTests()
let user: User
let somebody: User
beforeEach(async () => {
  vi.resetModules()
  user = server.standIn.world.addUser()
  somebody = server.standIn.world.addUser({ name: 'Reza' })
  await server.signIn(user)
})

/** Restarts the app with the same user. */
async function restart(): Promise<void> {
  server.stopApps()
  vi.resetModules()
  // The app loads them at each start.
  await Promise.all([import('#/people/blocksStore'), import('#/app/queuedWrites')])
  await server.signIn(user)
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  await sendQueuedWrites()
}

const dropRequests = (on: string, times = 1) => server.standIn.trouble({ on, drop: 'before', times })
const getCallsTo = (path: string) => server.standIn.calls.filter((call) => call.path === path)
const blocked = () => [...blocksOf(server.standIn.world, user).block]

async function openBlocks() {
  const { blockNews, useBlocksStore } = await import('#/people/blocksStore')
  const { useBlockedPeople } = await import('./blocks/blockedPeople')
  const actions = await import('./blocks/blockUser')
  ;(await import('#/people/endBlockedRelations')).watchBlockedRelations()
  return {
    ...actions,
    ids: () => useBlocksStore.getState().ids,
    store: useBlocksStore,
    people: useBlockedPeople,
    waiting: () => blockNews.pending().length,
  }
}

test('a block made offline survives a restart and a reload of the server’s list, and is sent later', async () => {
  const before = await openBlocks()
  dropRequests('POST /blocks', 99)
  before.blockUser(somebody.id)
  await before.people.getState().load()
  expect([before.ids(), blocked()]).toEqual([[somebody.id], []])

  server.standIn.endTroubles()
  await restart()
  const after = await openBlocks()
  expect(after.ids()).toEqual([somebody.id])
  await expect.poll(blocked).toEqual([somebody.id])
  await expect.poll(after.waiting).toBe(0)
  await after.people.getState().load()
  expect(after.people.getState().people[somebody.id]?.name).toBe('Reza')
})

test.each([
  ['while an unblock request is pending', true],
  ['before the block', false],
])('a mute that was chosen %s is active on the server in the end', async (_, waits) => {
  const { blockUser, unblockUser, muteUser, waiting } = await openBlocks()
  const muted = () => [...blocksOf(server.standIn.world, user).mute]
  if (!waits) muteUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  blockUser(somebody.id)
  await expect.poll(blocked).toEqual([somebody.id])
  await expect.poll(waiting).toBe(0)
  const letGo = server.standIn.hold('DELETE /blocks/:id')
  unblockUser(somebody.id)
  await letGo.reached
  if (waits) muteUser(somebody.id)
  letGo()
  await expect.poll(muted).toEqual([somebody.id])
  expect(blocked()).toEqual([])
})

test('the end of a mute doesn’t end a block that was made on another phone', async () => {
  const { muteUser, unmuteUser, ids, waiting } = await openBlocks()
  muteUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  blocksOf(server.standIn.world, user).block.add(somebody.id)
  unmuteUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  expect([ids(), blocked()]).toEqual([[somebody.id], [somebody.id]])
})

test('a person unblocked offline isn’t blocked again by the server’s outdated list', async () => {
  const { blockUser, unblockUser, ids, people, store } = await openBlocks()
  blockUser(somebody.id)
  await expect.poll(blocked).toEqual([somebody.id])
  await people.getState().load()
  dropRequests('DELETE /blocks/:id')
  unblockUser(somebody.id)
  expect(people.getState().people).toEqual({})
  store.getState().addLists({ block: [somebody.id], mute: [], requestedAt: performance.now() })
  await people.getState().load(true)
  expect(ids()).toEqual([])
  await restart()
  await expect.poll(blocked).toEqual([])
})

test('blocking a person without a conversation doesn’t affect a conversation whose id equals theirs, and the list shows their name at once', async () => {
  const { blockUser, ids, people } = await openBlocks()
  const { useMessages } = await import('#/messages/store/messagesStore')
  const { setMessages } = await import('#/messages/store/setMessages.testing')
  const { toThread } = await import('#/messages/records')
  const { toPerson } = await import('#/people/person')
  const friend = server.standIn.world.addUser()
  setMessages({ threads: [toThread({ id: somebody.id, kind: 'direct', with: { id: friend.id } } as ApiConversation, [])!] })
  server.standIn.hold('POST /blocks')
  blockUser(toPerson({ id: somebody.id, name: 'Reza' }))
  await people.getState().load()
  expect(ids()).toEqual([somebody.id])
  expect(people.getState().people[somebody.id]?.name).toBe('Reza')
  expect(useMessages.getState().threads[0]?.blocked ?? false).toBe(false)
})

test('a blocked person is no longer followed after being unblocked, and a waiting follow request is never sent', async () => {
  const { blockUser, unblockUser } = await openBlocks()
  const { syncFollows, useFollowStore } = await import('#/people/followStore')
  befriend(server.standIn.world, user, somebody)
  await syncFollows()
  const relation = () => [useFollowStore.getState().following, useFollowStore.getState().followers]
  expect(relation()).toEqual([[somebody.id], [somebody.id]])
  const another = server.standIn.world.addUser()
  dropRequests('POST /users/:id/follow')
  await useFollowStore.getState().follow(another.id)
  for (const { id } of [somebody, another]) {
    blockUser(id)
    await expect.poll(blocked).toContain(id)
    unblockUser(id)
  }
  await expect.poll(blocked).toEqual([])
  expect(relation()).toEqual([[], []])
  await (await import('#/core/net/writing/writeQueue')).sendQueuedWrites()
  await syncFollows()
  expect(relation()).toEqual([[], []])
})

test('the list of blocked people is loaded once a minute, and doesn’t undo a block that the user made meanwhile', async () => {
  const { blockUser, ids, people } = await openBlocks()
  const letGo = server.standIn.hold('GET /me/blocks')
  server.standIn.hold('POST /blocks')
  const loading = people.getState().load()
  await letGo.reached
  blockUser(somebody.id)
  letGo()
  await loading
  await people.getState().load()
  expect(ids()).toEqual([somebody.id])
  expect(getCallsTo('/me/blocks')).toHaveLength(1)
})

test('a response with `null` in place of the list unblocks nobody, and a missing list everybody', async () => {
  const { ids, people, store } = await openBlocks()
  store.getState().addLists({ block: [somebody.id], mute: [], requestedAt: performance.now() })
  server.standIn.trouble({ on: 'GET /me/blocks', status: 200, body: { people: null, blocked: null, muted: null } })
  expect([await people.getState().load(true), ids()]).toEqual([false, [somebody.id]])
  server.standIn.trouble({ on: 'GET /me/blocks', status: 200, body: { people: [] } })
  expect([await people.getState().load(true), ids()]).toEqual([true, []])
})

test('a block from another phone is applied as soon as the app returns, even while an earlier request is running', async () => {
  const { ids } = await openBlocks()
  const { watchBlocks } = await import('./blocks/blockedPeople')
  const page = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', page)
  vi.stubGlobal('addEventListener', () => {})
  onTestFinished(() => {
    vi.stubGlobal('document', undefined)
    vi.stubGlobal('addEventListener', undefined)
  })
  watchBlocks()
  const comeBack = () => page.dispatchEvent(new Event('visibilitychange'))
  const letGo = server.standIn.hold('GET /me/blocks')
  comeBack()
  await letGo.reached
  blocksOf(server.standIn.world, user).block.add(somebody.id)
  comeBack()
  letGo()
  await expect.poll(ids).toEqual([somebody.id])
})

test('a mute is sent to the server, an ended one stays ended, and ending a mute doesn’t end a block', async () => {
  const { blockUser, muteUser, unmuteUser, store, waiting } = await openBlocks()
  const { isBlockedOrMuted } = await import('#/people/blocksStore')
  const isHidden = (id: number) => isBlockedOrMuted(store.getState().ids, store.getState().muted, id)
  store.getState().addLists({ block: [7], mute: [8], requestedAt: performance.now() })
  muteUser(9)
  unmuteUser(8)
  store.getState().addLists({ block: [], mute: [8], requestedAt: performance.now() })
  expect([7, 8, 9].map(isHidden)).toEqual([true, false, true])
  const muted = () => [...blocksOf(server.standIn.world, user).mute]
  muteUser(somebody.id)
  await expect.poll(muted).toEqual([somebody.id])
  unmuteUser(somebody.id)
  await expect.poll(muted).toEqual([])
  blockUser(somebody.id)
  unmuteUser(somebody.id)
  await expect.poll(blocked).toEqual([somebody.id])
  await expect.poll(waiting).toBe(0)
  expect(blocked()).toEqual([somebody.id])
})

test('muting and unmuting on another phone are applied here, and a late response doesn’t restore a mute that ended here', async () => {
  const { muteUser, unmuteUser, people, store, waiting } = await openBlocks()
  const atServer = blocksOf(server.standIn.world, user).mute
  const muted = () => store.getState().muted
  const requestedAt = performance.now()
  muteUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  unmuteUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  const { addLists, applyLists } = store.getState()
  for (const take of [addLists, applyLists]) {
    take({ block: [], mute: [somebody.id], requestedAt })
    expect(muted()).toEqual([])
  }

  atServer.add(somebody.id)
  await people.getState().load(true)
  expect(muted()).toEqual([somebody.id])
  atServer.delete(somebody.id)
  await people.getState().load(true)
  expect(muted()).toEqual([])
})

test('a mute that began during a block survives the server’s list, which lacks it, and is sent after the block', async () => {
  const { blockUser, muteUser, unblockUser, people, store, waiting } = await openBlocks()
  blockUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  muteUser(somebody.id)
  await people.getState().load(true)
  expect(store.getState().muted).toEqual([somebody.id])
  unblockUser(somebody.id)
  await expect.poll(() => [...blocksOf(server.standIn.world, user).mute]).toEqual([somebody.id])
})

test.each(['mute', 'block'] as const)('a %s that the server refuses stays active on this phone until the user ends it', async (kind) => {
  const { people, store, waiting } = await openBlocks()
  server.standIn.trouble({ on: 'POST /blocks', status: 404 })
  const { block, unblock, mute, unmute } = store.getState()
  const [begin, end, list] = kind === 'mute' ? ([mute, unmute, 'muted'] as const) : ([block, unblock, 'ids'] as const)
  for (const [change, listed] of [
    [begin, [somebody.id]],
    [end, []],
  ] as const) {
    change(somebody.id)
    await expect.poll(waiting).toBe(0)
    await people.getState().load(true)
    expect(store.getState()[list]).toEqual(listed)
  }
})

test('a refused block reaches the server after a restart, because the person may have returned, unless it has ended', async () => {
  const { blockUser, unblockUser, waiting } = await openBlocks()
  const other = server.standIn.world.addUser()
  server.standIn.trouble({ on: 'POST /blocks', status: 404, times: 2 })
  server.standIn.trouble({ on: 'DELETE /blocks/:id', status: 404 })
  for (const { id } of [somebody, other]) blockUser(id)
  await expect.poll(waiting).toBe(0)
  unblockUser(other.id)
  await expect.poll(waiting).toBe(0)
  expect(blocked()).toEqual([])
  await restart()
  await expect.poll(blocked).toEqual([somebody.id])
  expect((await openBlocks()).ids()).toEqual([somebody.id])
})

test('reports are sent once and in order, and a refused one doesn’t hold up the others', async () => {
  reportsOf(server.standIn.world).length = 0
  const { useReportQueue } = await import('./reports/reportQueue')
  const report = (key: string, reasons: string[], note = '') => useReportQueue.getState().add({ key, reasons, note })
  const { queuedKinds } = await import('#/core/net/writing/writeQueue')
  const countQueued = () => queuedKinds().length
  server.standIn.trouble({ on: 'POST /reports', status: 503 })
  server.standIn.trouble({ on: 'POST /reports', saying: '"7"', status: 422, body: { error: 'validation' } })
  report('p7', ['scam', 'fake'], 'twice')
  await expect.poll(() => getCallsTo('/reports').length).toBe(1)
  expect(countQueued()).toBe(1)

  report('x:1', [])
  report('person:42', [])
  report('table:31', ['abuse', 'afk'], 'both of them')
  await expect.poll(countQueued).toBe(0)
  expect(reportsOf(server.standIn.world)).toEqual([
    { by: user.id, target_kind: 'user', target_id: '42', reason: 'other', note: null },
    { by: user.id, target_kind: 'table', target_id: '31', reason: 'abuse', note: 'afk — both of them' },
  ])
})

test('a block and a report that a restriction refuses are sent when it has ended', async () => {
  reportsOf(server.standIn.world).length = 0
  const { blockUser, ids, people, waiting } = await openBlocks()
  const { useReportQueue, flushReports } = await import('./reports/reportQueue')
  const { useAccountStore } = await import('#/core/access/accountStore')
  const body = { error: 'sanctioned', sanction_id: 5, scope: 'all' }
  for (const on of ['POST /blocks', 'POST /reports']) server.standIn.trouble({ on, status: 403, body })
  blockUser(somebody.id)
  useReportQueue.getState().add({ key: `u${somebody.id}`, reasons: ['scam'], note: '' })
  await expect.poll(() => [getCallsTo('/blocks').length, getCallsTo('/reports').length]).toEqual([1, 1])
  await expect.poll(() => useAccountStore.getState().sanctions).toHaveLength(1)
  await flushReports()
  await people.getState().load(true)
  expect([ids(), waiting(), getCallsTo('/reports').length]).toEqual([[somebody.id], 1, 1])

  useAccountStore.getState().hydrate({ sanctions: [] })
  await expect.poll(() => [blocked(), reportsOf(server.standIn.world).length]).toEqual([[somebody.id], 1])
})

test('a block, also one made on another phone, ends the following and takes back a like', async () => {
  const { ids, store } = await openBlocks()
  const { useFollowStore } = await import('#/people/followStore')
  const { useLikesStore } = await import('#/people/likesStore')
  dropRequests('POST /users/:id/like', 9)
  useLikesStore.getState().like(somebody.id)
  useFollowStore.setState({ following: [somebody.id] })
  store.getState().applyLists({ block: [somebody.id], mute: [], requestedAt: performance.now() })
  expect([ids(), useFollowStore.getState().following, useLikesStore.getState().ids]).toEqual([[somebody.id], [], []])
  server.standIn.endTroubles()
  await (await import('#/core/net/writing/writeQueue')).sendQueuedWrites()
  expect(getCallsTo(`/users/${somebody.id}/like`).at(-1)?.method).toBe('DELETE')
})

test('a like and a follow right after a block reach the person', async () => {
  const { blockUser, unblockUser, waiting } = await openBlocks()
  const { useFollowStore } = await import('#/people/followStore')
  const { likeWrites, useLikesStore } = await import('#/people/likesStore')
  blockUser(somebody.id)
  await expect.poll(waiting).toBe(0)
  server.standIn.trouble({ on: 'DELETE /blocks/:id', delayMs: 300 })
  unblockUser(somebody.id)
  useLikesStore.getState().like(somebody.id)
  await useFollowStore.getState().follow(somebody.id)
  await expect.poll(likeWrites.pending).toEqual([])
  await server.signIn(somebody)
  const { data } = (await (await import('#/core/net/request/apiClient')).apiRequest('/me/notifications')) as { data: { type: string }[] }
  expect(data.map(({ type }) => type).sort()).toEqual(['people.follow', 'people.like'])
})

test('a report whose response was lost is sent again after the next start but created once', async () => {
  reportsOf(server.standIn.world).length = 0
  const { useReportQueue } = await import('./reports/reportQueue')
  server.standIn.trouble({ on: 'POST /reports', drop: 'after' })
  useReportQueue.getState().add({ key: 'u5', reasons: ['scam'], note: '' })
  await expect.poll(() => getCallsTo('/reports').length).toBe(1)
  await restart()
  await expect.poll(() => getCallsTo('/reports').length).toBe(2)
  expect(reportsOf(server.standIn.world)).toHaveLength(1)
})

test('a block made after the session expired is sent after the next sign-in', async () => {
  const { blockUser, waiting } = await openBlocks()
  const { storeTokens } = await import('#/core/session/tokens')
  await storeTokens()
  blockUser(somebody.id)
  expect(waiting()).toBe(1)
  await restart()
  await expect.poll(blocked).toEqual([somebody.id])
})

test('if the connection returns while a request is still waiting on the old one, the request is retried', async () => {
  const { blockUser } = await openBlocks()
  const { sendQueuedWrites } = await import('#/core/net/writing/writeQueue')
  const letGo = server.standIn.hold('POST /blocks', { drop: 'after' })
  blockUser(somebody.id)
  await letGo.reached
  const sending = sendQueuedWrites()
  letGo()
  await sending
  expect(getCallsTo('/blocks')).toHaveLength(2)
})
