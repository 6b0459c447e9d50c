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
const isSilent = () => useReachability.getState().isSilent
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

type Ask = (address: string, options: RequestInit) => Promise<Response>
const answerWith = (type: string) => async () => new Response(null, { headers: { 'Content-Type': type } })
const json = answerWith('application/json')
const page = answerWith('text/html; charset=utf-8')
const breakOff = async (): Promise<Response> => {
  throw new TypeError('Failed to fetch')
}
const refuseHead =
  (refuse: Ask): Ask =>
  (address, options) =>
    options.method === 'HEAD' ? refuse(address, options) : json()

test.each([
  ['the server', json, false],
  ['a server whose firewall refuses HEAD with a page', refuseHead(page), false],
  ['a server whose firewall refuses HEAD with a page that the app may not read', refuseHead(breakOff), false],
  ['a filter’s page', page, true],
  ['nobody', breakOff, true],
])('after a failed request or upload, the server is asked: if %s answers within two seconds, that decides', async (_, answer, isCutOff) => {
  vi.stubGlobal('fetch', (...call: Parameters<Ask>) => pause(300).then(() => answer(...call)))
  const back = vi.fn()
  const stop = onReconnect(back)
  for (const isUpload of [false, true]) {
    noteResponse()
    back.mockClear()
    watchConnection(isUpload)('failed')
    // Screens would name the connection as the reason, and another one a moment later.
    expect(isSilent()).toBe(false)
    await vi.advanceTimersByTimeAsync(1900)
    expect([isCut(), isSilent()]).toEqual([false, isCutOff])
    await vi.advanceTimersByTimeAsync(200)
    expect([isCut(), back.mock.calls.length]).toEqual([isCutOff, 0])
  }
  stop()
})

test('a server that answers late is never gone after an upload, because its return would start the upload again', async () => {
  vi.stubGlobal('fetch', () => pause(5000).then(json))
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
  expect([isCut(), ask.mock.calls.length]).toEqual([true, 2])
  ask.mockImplementation(json)
  noteRealtimeResponse(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(isCut()).toBe(false)
})
