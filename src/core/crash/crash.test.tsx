/*
 * Tests the reporter from a captured error to the request and the stored queue. A stub of `fetch`
 * collects the events of each request and answers with the `status` and `page` that the test has
 * set. An accepted reply empties the queue, while a refused one leaves the records there, so the
 * queue shows how a reply was judged.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { CrashRecord } from './record'

type Reporter = typeof import('./index')

const sent: CrashRecord[][] = []
let status = 204
let page: string | null = null
beforeEach(() => {
  localStorage.clear()
  sent.length = 0
  status = 204
  page = null
  // A `Response` with status 204 can't have a body, so a test that sets `page` must set another
  // status too.
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    sent.push(JSON.parse(body).events)
    return new Response(page, { status })
  })
})

/** Imports a new copy of the reporter, because its state lasts as long as its module. */
const importFresh = (): Promise<Reporter> => import(/* @vite-ignore */ `/src/core/crash/index.ts?run=${crypto.randomUUID()}`)
const readQueue = () => JSON.parse(localStorage.getItem('kv.crash.q') ?? '[]') as CrashRecord[]

test('a record is sent without secrets, and with the events that led to the error', async () => {
  const { captureError, addBreadcrumb, noteRoute, setCrashContext } = await importFresh()
  setCrashContext({ version: '2.1.0', tier: 'lite' })
  noteRoute('/auth/link/s3cr3tTok')
  addBreadcrumb('net', 'GET /users?phone=0912 500')
  captureError(new TypeError('no sara@mail.ir, 09121234567, Bearer abcdefgh.ijkl, /x?token=abc'))
  // The queue is emptied only after the reply has been read, so `sent` is complete by then.
  await vi.waitFor(() => expect(readQueue()).toEqual([]))
  const [record] = sent[0]!
  expect(record).toMatchObject({
    kind: 'handled',
    type: 'TypeError',
    message: 'no ‹email›, ‹phone›, ‹token›, /x?‹query›',
    context: { version: '2.1.0', tier: 'lite', route: '/auth/link/:id' },
  })
  // The route's breadcrumb is scrubbed after its shape was taken, and the sign-in rule also
  // matches `:id`. That is why it says ‹token› here, but `:id` in the context.
  expect(record!.breadcrumbs.map(({ text }) => text)).toEqual(['/auth/link/‹token›', 'GET /users?‹query› 500'])
  expect(JSON.stringify(record)).not.toMatch(/s3cr3t|sara@|0912|abcdefgh/)
})

test('a crash record and its breadcrumbs contain the time of the given clock', async () => {
  const { addBreadcrumb, captureError, installCrashReporter } = await importFresh()
  installCrashReporter(() => 5)
  addBreadcrumb('life', 'online')
  captureError(new Error('late'))
  await vi.waitFor(() => expect(sent.flat()).toMatchObject([{ at: 5, breadcrumbs: [{ at: 5 }] }]))
})

test('no secret leaks through the message lines in a stack, or through a token that was cut off', async () => {
  const { captureError, installCrashReporter } = await importFresh()
  installCrashReporter()
  // The second line of this message looks like a stack frame, so it would stay among the frames if
  // the message weren't removed from the stack first.
  captureError(new RangeError('no mail to sara@mail.ir\nat omid@mail.ir'))
  const token = ['eyJhbGciOiJIUzI1NiJ9', 'c2FyYS1zZWNyZXQ', 'dozjgNryP4J3jVmNHl0w5N'].join('.')
  // The filler puts the start of the token at about character 170 of the JSON, so a cut at 200
  // falls inside it.
  const reason = { text: 'x '.repeat(75), token }
  dispatchEvent(new PromiseRejectionEvent('unhandledrejection', { promise: Promise.resolve(), reason }))
  await vi.waitFor(() => expect(JSON.stringify([sent, readQueue()])).toContain('Rejection'))
  expect(JSON.stringify([sent, readQueue()])).not.toMatch(/sara|omid|mail\.ir|eyJ/)
})

test('equal errors are recorded once, at most eight per run, and a server error keeps them in the queue', async () => {
  status = 503
  const { captureError } = await importFresh()
  for (let k = 0; k < 12; k++) {
    captureError(new Error(`fault ${'x'.repeat(k)}`))
    captureError(new Error(`fault ${'x'.repeat(k)}`))
  }
  // The loop never yields, so the later calls find the first request still running. One request
  // goes out, while the queue grows to the limit of eight.
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(readQueue()).toHaveLength(8)
})

test('the HTML page of a network filter doesn’t count as a response, so the records stay', async () => {
  status = 403
  page = '<html>'
  const { captureError } = await importFresh()
  captureError(new Error('fault'))
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  // The request is collected before its reply is judged. Without this wait, the record would still
  // be in the queue whatever the reporter decided.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(readQueue()).toHaveLength(1)
})

test('the mark of a failed start is reported once, and a damaged mark isn’t reported', async () => {
  localStorage.setItem('kv.crash.boot', JSON.stringify({ at: 1, reason: 'script main.js', origin: 'x' }))
  const { drainBootMark } = await importFresh()
  drainBootMark()
  drainBootMark()
  // The mark is removed before it is parsed, so even this broken JSON is gone at the end.
  localStorage.setItem('kv.crash.boot', '{')
  drainBootMark()
  await vi.waitFor(() => expect(sent).toHaveLength(1))
  expect(sent[0]).toMatchObject([{ kind: 'boot', type: 'BootTimeout', message: 'script main.js' }])
  expect(localStorage.getItem('kv.crash.boot')).toBeNull()
})

test('a full queue is still sent, although it exceeds the limit for a page that is closing', async () => {
  vi.unstubAllGlobals()
  // About 80,000 characters, more than the 64 KB that a `keepalive` request may carry. The stub
  // wouldn't enforce that limit, so this test uses the real `fetch`.
  localStorage.setItem('kv.crash.q', JSON.stringify(Array.from({ length: 20 }, (_, k) => ({ id: `${k}`, message: 'x'.repeat(4000) }))))
  const { captureError } = await importFresh()
  captureError(new Error('one more'))
  await vi.waitFor(() => expect(readQueue()).toEqual([]))
})
