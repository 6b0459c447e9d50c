import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '#/lib/time'
import { noteResponse, onReconnect, useReachability, watchConnection } from './reachability'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  noteResponse()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const isCut = () => useReachability.getState().isUnreachable
const isCutAfter = (ms: number) => {
  vi.advanceTimersByTime(ms)
  return isCut()
}

test('the server counts as unreachable after a period without responses, until any response arrives', () => {
  const back = vi.fn()
  const stop = onReconnect(back)
  watchConnection()
  const endCall = watchConnection()
  expect([isCutAfter(7900), isCutAfter(200)]).toEqual([false, true])
  endCall('answered')
  expect([isCut(), back.mock.calls.length]).toEqual([false, 1])
  noteResponse()
  expect(back).toHaveBeenCalledOnce()
  stop()
})

test('a single failed request, an aborted one, or a slow upload don’t count as offline', () => {
  watchConnection()('failed')
  vi.advanceTimersByTime(1000)
  noteResponse()
  watchConnection()('dropped')
  expect(isCutAfter(60_000)).toBe(false)
  watchConnection(true)
  expect(isCutAfter(60_000)).toBe(false)
})

test.each([
  ['answers', false],
  ['doesn’t answer', true],
])('after an upload has broken off, a server that %s decides', async (how, isCutOff) => {
  vi.stubGlobal('fetch', async () => {
    await pause(300)
    if (isCutOff) throw new TypeError(how)
    return new Response()
  })
  const back = vi.fn()
  const stop = onReconnect(back)
  watchConnection(true)('failed')
  await vi.advanceTimersByTimeAsync(1900)
  expect(isCut()).toBe(false)
  await vi.advanceTimersByTimeAsync(200)
  expect([isCut(), back.mock.calls.length]).toEqual([isCutOff, 0])
  stop()
})
