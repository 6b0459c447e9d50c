import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followCall, noteHeard, onReconnect, useReachability } from './reachability'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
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
  const upload = followCall()
  expect([after(7900), after(200)]).toEqual([false, true])
  upload.end('answered')
  expect([isCut(), back.mock.calls.length]).toEqual([false, 1])
  noteHeard()
  expect(back).toHaveBeenCalledOnce()
  stop()
})

test('a single failed request, an aborted one, or a large upload in progress don’t count as offline', () => {
  followCall().end('failed')
  vi.advanceTimersByTime(1000)
  noteHeard()
  followCall().end('dropped')
  expect(after(60_000)).toBe(false)
  const upload = followCall()
  for (let part = 0; part < 5; part++) {
    expect(after(7000)).toBe(false)
    upload.goesOn()
  }
  upload.end('failed')
  expect([after(1900), after(200)]).toEqual([false, true])
})
