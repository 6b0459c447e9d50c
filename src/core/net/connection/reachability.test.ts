import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '#/lib/time'
import { noteRealtimeResponse, noteResponse, onReconnect, useReachability, watchConnection } from './reachability'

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

test('an aborted request and a slow upload don’t count as offline', () => {
  watchConnection()('dropped')
  watchConnection(true)
  expect(isCutAfter(60_000)).toBe(false)
})

const answerWith = (type: string) => async () => new Response(null, { headers: { 'Content-Type': type } })
const breakOff = async (): Promise<Response> => {
  throw new TypeError('Failed to fetch')
}
test.each([
  ['the server', answerWith('application/json'), false],
  ['a filter’s page', answerWith('text/html; charset=utf-8'), true],
  ['nobody', breakOff, true],
])('after a failed request or upload, the server is asked: if %s answers within two seconds, that decides', async (_, answer, isCutOff) => {
  vi.stubGlobal('fetch', () => pause(300).then(answer))
  const back = vi.fn()
  const stop = onReconnect(back)
  for (const isUpload of [false, true]) {
    noteResponse()
    back.mockClear()
    watchConnection(isUpload)('failed')
    await vi.advanceTimersByTimeAsync(1900)
    expect(isCut()).toBe(false)
    await vi.advanceTimersByTimeAsync(200)
    expect([isCut(), back.mock.calls.length]).toEqual([isCutOff, 0])
  }
  stop()
})

test('a server that answers late is never gone after an upload, because its return would start the upload again', async () => {
  vi.stubGlobal('fetch', () => pause(5000).then(answerWith('application/json')))
  watchConnection(true)('failed')
  for (let second = 0; second < 10; second++) {
    await vi.advanceTimersByTimeAsync(1000)
    expect(isCut()).toBe(false)
  }
})

test('while the API doesn’t answer, messages of the realtime service don’t count, and only a new connection asks the API again', async () => {
  const ask = vi.fn(breakOff)
  vi.stubGlobal('fetch', ask)
  watchConnection()('failed')
  await vi.advanceTimersByTimeAsync(1000)
  noteRealtimeResponse(false)
  await vi.advanceTimersByTimeAsync(1100)
  noteRealtimeResponse(false)
  expect([isCut(), ask.mock.calls.length]).toEqual([true, 1])
  ask.mockImplementation(answerWith('application/json'))
  noteRealtimeResponse(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(isCut()).toBe(false)
})
