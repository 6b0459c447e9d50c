/*
 * Advances a fake clock while calls are open, ended or failed, and checks when `isCut` turns true
 * and what sets it back.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followCall, noteHeard, onReconnect, useReachability } from './reachability'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
  // The tests share the module's state, so each starts as if a response had just come.
  noteHeard()
})
afterEach(() => void vi.useRealTimers())

const isCut = () => useReachability.getState().isCut
const after = (ms: number) => {
  vi.advanceTimersByTime(ms)
  return isCut()
}

test('the server counts as unreachable after a period without responses, until any response arrives', () => {
  const back = vi.fn()
  const stop = onReconnect(back)
  followCall()
  const endCall = followCall()
  // The waits add up: 7.9 s of silence isn't enough, 8.1 s is.
  expect([after(7900), after(200)]).toEqual([false, true])
  endCall('answered')
  expect([isCut(), back.mock.calls.length]).toEqual([false, 1])
  noteHeard()
  expect(back).toHaveBeenCalledOnce()
  stop()
})

test('a single failed request, an aborted one, or a slow upload don’t count as offline', () => {
  followCall()('failed')
  vi.advanceTimersByTime(1000)
  noteHeard()
  followCall()('dropped')
  expect(after(60_000)).toBe(false)
  const endUpload = followCall(true)
  expect(after(60_000)).toBe(false)
  endUpload('failed')
  // A failure after a long silence takes effect only between 1.9 and 2.1 s later.
  expect([after(1900), after(200)]).toEqual([false, true])
})
