import { expect, test, vi } from 'vitest'
import { pause, SECOND } from '#/lib/time'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { apiRequest } from './apiClient'
import { requestTimeOf } from './responseAge'
import { mayLack, provideTopicReaders, type Topic } from './topics'

const server = standInForTests()
const SEEN = 'POST /me/notifications/seen'
const countReads = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === '/me/tickets').length
const read = (reads?: readonly Topic[]) => apiRequest('/me/tickets', { reads })
const write = (changes: readonly Topic[]) => apiRequest('/me/notifications/seen', { method: 'POST', json: {}, changes })

test.each<[changes: readonly Topic[], reads: readonly Topic[] | undefined, count: number]>([
  [['tickets'], ['tickets'], 2],
  [['wallet', 'tickets'], ['tickets', 'games'], 2],
  [['wallet'], undefined, 2],
  [['wallet'], ['tickets'], 1],
  [[], undefined, 1],
])('a write that changes %j, during a read of %j: %i requests', async (changes, reads, count) => {
  await server.signIn(server.standIn.world.addUser())
  const before = countReads()
  const letGo = server.standIn.hold('GET /me/tickets')
  const reading = read(reads)
  await letGo.reached
  await write(changes)
  letGo()
  await reading
  expect(countReads() - before).toBe(count)
})

test('a read waits for a write that began before it', async () => {
  await server.signIn(server.standIn.world.addUser())
  const before = countReads()
  const letGo = server.standIn.hold(SEEN)
  const writing = write(['tickets'])
  await letGo.reached
  const isRead = vi.fn()
  const reading = read(['tickets']).then(isRead)
  await vi.waitFor(() => expect(countReads() - before).toBe(1))
  expect(isRead).not.toHaveBeenCalled()
  letGo()
  await Promise.all([writing, reading])
  expect(countReads() - before).toBe(2)
})

test('a read doesn’t wait long, but what it contains is read again after the write', async () => {
  await server.signIn(server.standIn.world.addUser())
  const isStale = vi.fn()
  provideTopicReaders(isStale)
  const letGo = server.standIn.hold(SEEN)
  const writing = write(['tickets', 'wallet'])
  await letGo.reached
  const startedAt = performance.now()
  await read(['tickets'])
  expect(performance.now() - startedAt).toBeLessThan(3 * SECOND)
  letGo()
  await writing
  await vi.waitFor(() => expect(isStale.mock.calls).toEqual([['tickets']]))
})

test('a response about many topics may lack some changes, however late it is applied', async () => {
  await server.signIn(server.standIn.world.addUser())
  const letGo = server.standIn.hold('GET /me')
  const reading = apiRequest('/me', { reads: [] })
  await letGo.reached
  await write(['photos'])
  letGo()
  const requestedAt = requestTimeOf(await reading)
  await pause(5)
  expect([mayLack(['friends'], requestedAt), mayLack(['photos'], requestedAt)]).toEqual([false, true])
  expect(mayLack(['photos'], performance.now())).toBe(false)
})

test('a list doesn’t wait for a whole queue of writes, and is read again after the last one', async () => {
  await server.signIn(server.standIn.world.addUser())
  const isStale = vi.fn()
  provideTopicReaders(isStale)
  server.standIn.trouble({ on: SEEN, delayMs: 300, times: 99 })
  let isQueueEmpty = false
  const writing = (async () => {
    for (let sent = 0; sent < 14; sent++) await write(['tickets'])
    isQueueEmpty = true
  })()
  await read(['tickets'])
  expect([isQueueEmpty, isStale.mock.calls.length]).toEqual([false, 0])
  await writing
  await vi.waitFor(() => expect(isStale.mock.calls).toEqual([['tickets']]))
})

test.each([200, 422])(
  'what a list lacks of earlier writes is read again after the last one, which the server answers with %i',
  async (status) => {
    await server.signIn(server.standIn.world.addUser())
    const isStale = vi.fn()
    provideTopicReaders(isStale)
    const letFirstGo = server.standIn.hold(SEEN)
    const first = write(['tickets'])
    await letFirstGo.reached
    const letLastGo = server.standIn.hold(SEEN, { status, body: {} })
    const last = write(['tickets']).catch(() => {})
    await letLastGo.reached
    await read(['tickets'])
    letFirstGo()
    await first
    letLastGo()
    await last
    await vi.waitFor(() => expect(isStale.mock.calls).toEqual([['tickets']]))
  },
)

test('a list arrives although the user changes something during each request for it, and is read again', async () => {
  await server.signIn(server.standIn.world.addUser())
  const isStale = vi.fn()
  provideTopicReaders(isStale)
  async function changeDuringNextRequest(): Promise<void> {
    const letGo = server.standIn.hold('GET /me/tickets')
    await letGo.reached
    await write(['tickets'])
    void changeDuringNextRequest()
    letGo()
  }
  void changeDuringNextRequest()
  await read(['tickets'])
  await vi.waitFor(() => expect(isStale.mock.calls).toEqual([['tickets']]))
})
