import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { holdForPreroll, useAdOverlay } from './adOverlay'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const after = <T>(ms: number, answer: T) => new Promise<T>((resolve) => setTimeout(resolve, ms, answer))

test.each([
  { video: 'ready soon', hold: () => after(300, true), answer: true, at: 1400 },
  { video: 'ready late', hold: () => after(3000, true), answer: true, at: 3000 },
  { video: 'not available', hold: () => after(200, false), answer: false, at: 200 },
  { video: 'failing', hold: () => after(200, null).then(() => Promise.reject(new Error())), answer: false, at: 200 },
  { video: 'silent', hold: () => new Promise<boolean>(() => {}), answer: false, at: 16_000 },
])('a video that is $video: the caller gets the result after $at ms', async ({ hold, answer, at }) => {
  const done = vi.fn()
  holdForPreroll(hold()).then(done)
  await vi.advanceTimersByTimeAsync(at - 1)
  expect(done).not.toHaveBeenCalled()
  expect(useAdOverlay.getState().shown).toMatchObject({ kind: 'preroll', late: at > 1400 })
  await vi.advanceTimersByTimeAsync(1)
  expect(done).toHaveBeenCalledExactlyOnceWith(answer)
  expect(useAdOverlay.getState().shown).toBeNull()
})

test('a replaced notice resolves to null, and the new one stays', async () => {
  const first = holdForPreroll()
  const second = holdForPreroll()
  expect(await first).toBeNull()
  await vi.advanceTimersByTimeAsync(1400)
  expect(await second).toBe(true)
})
