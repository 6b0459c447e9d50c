import { beforeEach, expect, test, vi } from 'vitest'
import { DAY, MINUTE, pause, SECOND } from '#/lib/time'
import { publishPost } from '../../../../dev/server/routes/posts'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { sampleId } from '../request/sampleIds'

const server = standInForTests()
let user: User
let post: number
// The server is shared by the tests, so each gets its own user and post.
beforeEach(() => {
  const { world } = server.standIn
  user = world.addUser()
  post = publishPost(world, world.addUser(), { media: [], caption: '' }).id
})

/** Starts the app. Storage survives from the previous start, which sends nothing more. */
async function start() {
  server.stopApps()
  vi.resetModules()
  await server.signIn(user)
  // These modules have to be imported after the reset. A static import at the top would keep the
  // instance of the first start, with its old state.
  const { queuedWrite, sendQueuedWrites } = await import('./writeQueue')
  const { provideWriteCode } = await import('./sendWrites')
  provideWriteCode(async () => true)
  const heard: unknown[] = []
  /** A queue for notes, and one for switching a like. */
  const open = () => ({
    notes: queuedWrite<{ name: string }>('note' as never, {
      changes: [],
      // The name travels as `target_id`, so that `getReports` can tell the notes apart.
      call: ({ name }) => ({ path: '/reports', json: { target_kind: 'user', target_id: name, reason: 'scam', note: null } }),
      onSuccess: ({ name }) => heard.push(name),
      onRefused: ({ name }, { status }) => heard.push(`${name} ${status}`),
    }),
    liking: queuedWrite<{ on: boolean }>('liking' as never, {
      changes: [],
      // The key is the same for on and off, so a later switch replaces one that still waits.
      dedupeKey: () => post,
      call: ({ on }) => ({ method: on ? 'POST' : 'DELETE', path: `/posts/${post}/like` }),
      onRefused: null,
    }),
  })
  return { open, sendQueuedWrites, heard }
}
const getReports = () => server.standIn.calls.filter(({ path }) => path === '/reports').map(({ body }) => body.target_id)
const getLikes = () => server.standIn.calls.filter(({ path }) => path === `/posts/${post}/like`).map(({ method }) => method)

test('writes that failed offline are sent in order by the next run, before their code is loaded', async () => {
  const first = await start()
  server.standIn.trouble({ on: 'POST /reports', drop: 'before', times: 9 })
  const { notes } = first.open()
  expect(await Promise.all([notes.enqueue({ name: 'a' }), notes.enqueue({ name: 'b' })])).toEqual([{}, {}])

  const next = await start()
  server.standIn.endTroubles()
  // Emptying the log in place makes the assertions below count only the requests of the second
  // start.
  server.standIn.calls.length = 0
  server.standIn.trouble({ on: 'POST /reports', status: 410 })
  await next.sendQueuedWrites()
  // Both were sent although `open` hasn't run in this start, so sending can't depend on the `call`
  // function of the queue.
  expect(getReports()).toEqual(['a', 'b'])
  // The refusal of a is kept until its queue exists, and only then reaches `onRefused`.
  next.open()
  await vi.waitFor(() => expect(next.heard).toEqual(['a 410']))
})

test('of several writes about the same thing the last one counts, after the pending one has finished', async () => {
  const { open } = await start()
  const { liking } = open()
  const letGo = server.standIn.hold('POST /posts/:id/like')
  const first = liking.enqueue({ on: true })
  // The first write must be on its way before the others are added, or they would replace it too.
  await letGo.reached
  const results = [first, ...[false, true, false].map((on) => liking.enqueue({ on }))]
  expect(getLikes()).toEqual(['POST'])
  letGo()
  const answered = { response: expect.anything() }
  // The two in the middle were replaced before they were sent, so they resolve without a response.
  // Only the first and the last reached the server.
  expect(await Promise.all(results)).toEqual([answered, {}, {}, answered])
  expect(getLikes()).toEqual(['POST', 'DELETE'])
})

test('writes for many things are stored together, even if one of them fails', async () => {
  const { open } = await start()
  const { notes } = open()
  const { useStoredWrites, writeForEach } = await import('./storedWrites')
  const stored: unknown[] = []
  useStoredWrites.subscribe(({ entries }) => stored.push(entries.map(({ data }) => data)))
  const enqueueNote = (name: string) => {
    // The exception comes after a and b were added, so it also shows that the writes before it
    // aren't lost.
    if (name === 'c') throw new Error('no note')
    void notes.enqueue({ name })
  }
  expect(() => writeForEach(['a', 'b', 'c'], enqueueNote)).toThrow('no note')
  // There is one entry for one change of the store, which already contains both notes.
  expect(stored).toEqual([[{ name: 'a' }, { name: 'b' }]])
})

test('a write that failed is replaced by a later one about the same thing', async () => {
  const { open } = await start()
  const { liking } = open()
  server.standIn.trouble({ on: 'POST /posts/:id/like', drop: 'before' })
  expect(await liking.enqueue({ on: true })).toEqual({})
  server.standIn.calls.length = 0
  await liking.enqueue({ on: false })
  // The like is not repeated first, because the later write has taken its place.
  expect(getLikes()).toEqual(['DELETE'])
})

test('after a timeout, the server may still execute a write, so a later one follows it', async () => {
  const { open } = await start()
  const { liking } = open()
  const letGo = server.standIn.hold('POST /posts/:id/like')
  // The timers are faked before the write is added, so that the timeout of its request is a fake
  // one as well and can be skipped.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const first = liking.enqueue({ on: true })
  await letGo.reached
  vi.advanceTimersByTime(20_000)
  vi.useRealTimers()
  expect(await first).toEqual({})
  letGo()
  await liking.enqueue({ on: false })
  // The second POST repeats the like that timed out. Only when that has a response does the DELETE
  // follow, so the late like can't undo it.
  expect(getLikes()).toEqual(['POST', 'POST', 'DELETE'])
})

test('a write that never gets a response doesn’t block others', async () => {
  const { open, heard } = await start()
  const { notes } = open()
  server.standIn.trouble({ on: 'POST /reports', status: 503 })
  await Promise.all([notes.enqueue({ name: 'a' }), notes.enqueue({ name: 'b' })])
  // The 503 hits only the first request, that of a. Then b goes ahead, and a follows when it is
  // repeated.
  expect(heard[0]).toBe('b')
  await vi.waitFor(() => expect(heard).toEqual(['b', 'a']))
})

test('a write is repeated until the server accepts it, however often it fails', async () => {
  const { open, heard } = await start()
  const { RETRY_PAUSES } = await import('./unsentQueues')
  // This changes only the module instance of this start, so other tests keep the normal pauses.
  RETRY_PAUSES.fill(5)
  // Eight failures are more than there are pauses, and more than the five after which an item no
  // longer holds up others.
  server.standIn.trouble({ on: 'POST /reports', status: 500, times: 8 })
  await open().notes.enqueue({ name: 'a' })
  await vi.waitFor(() => expect(heard).toEqual(['a']), 5000)
})

test('while the server still refuses because of a restriction that should have ended, the pauses between the attempts grow', async () => {
  await start()
  const { queuedWrite } = await import('./writeQueue')
  const { RETRY_PAUSES } = await import('./unsentQueues')
  // With a first pause of 5 ms and a second of a minute, an attempt too many would show within the
  // 100 ms below, if the pauses started anew after each refusal.
  RETRY_PAUSES.splice(0, RETRY_PAUSES.length, 5, MINUTE)
  const notes = queuedWrite<string>('note' as never, {
    changes: [],
    call: (name) => ({ path: '/reports', json: { target_kind: 'user', target_id: name, reason: 'scam', note: null } }),
    waitsForRestriction: true,
    onRefused: null,
  })
  // The restriction ended a second ago by the clock of the app, yet the server still answers with
  // it.
  const body = { error: 'sanctioned', sanction_id: 1, scope: 'all', until: Date.now() - SECOND }
  server.standIn.trouble({ on: 'POST /reports', status: 403, body, times: 99 })
  await notes.enqueue('a')
  // The first refusal changes the account's restrictions, which starts another attempt. The last one comes after the first pause.
  await vi.waitFor(() => expect(getReports()).toHaveLength(3))
  await pause(100)
  expect(getReports()).toHaveLength(3)
  // The sheet doesn't come back with each attempt.
  const { useSanctionSheet } = await import('#/core/access/sanctionSheet')
  // The sheet is closed by hand, so that null below proves that the fourth refusal didn't open it
  // again.
  useSanctionSheet.getState().close()
  await notes.send()
  expect([getReports().length, useSanctionSheet.getState().sanction]).toEqual([4, null])
  server.standIn.endTroubles()
  await notes.send()
  // The refusals didn't remove the write. It leaves the queue only now, when the server accepts
  // it.
  expect(notes.pending()).toEqual([])
})

test('only a write that the server may have received has a time of sending', async () => {
  const { open } = await start()
  const { notes } = open()
  server.standIn.trouble({ on: 'POST /reports', drop: 'before', times: 9 })
  // The real object is kept, so that it can be put back before the second attempt.
  const { navigator } = globalThis
  vi.stubGlobal('navigator', { onLine: false })
  await notes.enqueue({ name: 'a' })
  expect(notes.pending()).toMatchObject([{ sentAt: undefined }])
  vi.stubGlobal('navigator', navigator)
  await notes.send()
  // This request is lost before the server gets it, but the app can't know that, so the write
  // counts as possibly received.
  expect(notes.pending()).toMatchObject([{ sentAt: expect.any(Number) }])
})

test('a response that was requested in the moment in which a write was accepted may lack it', async () => {
  const { notes } = (await start()).open()
  // With a fixed clock, the write is accepted at exactly 1000, which makes the limit testable.
  const now = vi.spyOn(performance, 'now').mockReturnValue(1000)
  await notes.enqueue({ name: 'a' })
  now.mockRestore()
  // At 1000, the server may have built the response before it accepted the write, so the write
  // still counts as newer. From 1001 on, the response must contain it.
  expect([1000, 1001].map((requestedAt) => notes.newerThan(requestedAt).length)).toEqual([1, 0])
})

test('while a request hangs, other writes are repeated', async () => {
  const { open, heard } = await start()
  const { notes, liking } = open()
  server.standIn.trouble({ on: 'POST /posts/:id/like', status: 503 })
  await liking.enqueue({ on: true })
  const letGo = server.standIn.hold('POST /posts/:id/like')
  // This is the repetition of the like after the 503. It stays without a response until the end of
  // the test.
  await letGo.reached
  server.standIn.trouble({ on: 'POST /reports', status: 503 })
  await notes.enqueue({ name: 'a' })
  await vi.waitFor(() => expect(heard).toEqual(['a']), 5000)
  letGo()
})

test('offline, the order is kept, however often sending was attempted', async () => {
  const { open, sendQueuedWrites } = await start()
  const { useReachability } = await import('../connection/reachability')
  // The store belongs to the modules of this start, so nothing has to be reset afterwards.
  useReachability.setState({ isUnreachable: true })
  const { notes } = open()
  server.standIn.trouble({ on: 'POST /reports', drop: 'before', times: 99 })
  await Promise.all([notes.enqueue({ name: 'a' }), notes.enqueue({ name: 'b' })])
  // More failed rounds must not let b overtake a, because without a connection the failures aren't
  // the fault of a.
  for (let k = 0; k < 3; k++) await sendQueuedWrites()
  server.standIn.endTroubles()
  server.standIn.calls.length = 0
  await sendQueuedWrites()
  expect(getReports()).toEqual(['a', 'b'])
})

test.each([
  ['are sent to their first account', true],
  ['aren’t sent to an older account', false],
])('a guest’s actions without an account, except those on samples, %s', async (_, isFirst) => {
  // The test doesn't use `start`, because that would sign in a user, and here the writes must come
  // before the account.
  vi.resetModules()
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const { queuedWrite, sendQueuedWrites } = await import('./writeQueue')
  const reports = queuedWrite<number>('report', {
    changes: [],
    call: (id) => ({ path: '/reports', json: { target_kind: 'user', target_id: String(id), reason: 'scam', note: null } }),
    // The reports are a day old when the account is created, and even so they must not expire.
    onExpired: () => expect.fail('it waits for an account'),
    onRefused: null,
  })
  useSessionStore.getState().enterAsGuest(null, null)
  const yesterday = vi.spyOn(Date, 'now').mockReturnValue(Date.now() - DAY)
  // The second report is about a sample, which the server doesn't know, so it must not be sent in
  // either case.
  expect(await Promise.all([reports.enqueue(5), reports.enqueue(sampleId(7))])).toEqual([{}, {}])
  yesterday.mockRestore()
  const { buildSettings } = await import('#/core/build/buildSettings')
  buildSettings.apiRoot = `${server.origin}/v1`
  const { requestOtp, verifyOtp } = await import('#/core/signIn/signInApi')
  const address = { channel: 'email', value: `${isFirst ? 'first' : 'older'}@example.com` } as const
  // An account that already has the address turns the sign-in below into one to an older account.
  if (!isFirst) server.standIn.world.addUser({ email: address.value })
  await requestOtp(address)
  await verifyOtp(address, '12345')
  await sendQueuedWrites()
  // Nothing stays pending in either case: the reports are sent or dropped, never kept for a later
  // account.
  expect([getReports(), reports.pending()]).toEqual([isFirst ? ['5'] : [], []])
})

test('a full restriction isn’t explained for what nobody notices, such as a read mark', async () => {
  const { notes, liking } = (await start()).open()
  const { useSanctionSheet } = await import('#/core/access/sanctionSheet')
  // The trouble hits two writes of any kind, first the like and then the note.
  server.standIn.trouble({ writes: true, status: 403, body: { error: 'sanctioned', sanction_id: 1, scope: 'all', until: null }, times: 2 })
  await liking.enqueue({ on: true })
  // The queue for likes has null as `onRefused`, and its refusal leaves the sheet closed. The
  // notes have a handler, and theirs opens it.
  expect(useSanctionSheet.getState().sanction).toBeNull()
  await notes.enqueue({ name: 'a' })
  expect(useSanctionSheet.getState().sanction).toMatchObject({ id: 1 })
})

test('a write made just after the session expired waits for the same user', async () => {
  const first = await start()
  const { notes } = first.open()
  const { apiRequest } = await import('../request/apiClient')
  server.standIn.world.revoke(({ userId }) => userId === user.id)
  // The session was ended on the server only. This 401 tells the app, so the note below is added
  // without a session.
  await expect(apiRequest('/me')).rejects.toMatchObject({ status: 401 })
  await notes.enqueue({ name: 'late' })
  // The same user signs in again, and the note must still be there.
  const next = await start()
  server.standIn.calls.length = 0
  await next.sendQueuedWrites()
  expect(getReports()).toEqual(['late'])
})
