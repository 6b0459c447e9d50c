/*
 * Tests the one-shot timer with fake time. Advancing the timers moves the clock too, while setting
 * the system time moves only the clock, as when a phone sleeps. `ended` is shared by the tests, so
 * its calls are cleared before each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { runAtServerTime } from './runAtServerTime'

const ended = vi.fn()
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  ended.mockClear()
})
afterEach(() => vi.useRealTimers())

test('runs once at the moment, even if that is more than 25 days away', () => {
  runAtServerTime(ended)(Date.now() + 40 * DAY)
  vi.advanceTimersByTime(40 * DAY - 1)
  expect(ended).not.toHaveBeenCalled()
  vi.advanceTimersByTime(HOUR)
  expect(ended).toHaveBeenCalledOnce()
})

test('runs as soon as the user returns to a phone that slept', () => {
  runAtServerTime(ended)(Date.now() + HOUR)
  // Timers stand still, but the clock continues.
  vi.setSystemTime(Date.now() + 2 * HOUR)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(ended).toHaveBeenCalledOnce()
})

test('a new moment replaces the previous one, and null cancels it', () => {
  const end = runAtServerTime(ended)
  end(Date.now() + MINUTE)
  end(Date.now() + HOUR)
  // The first moment passes here, so `ended` would have been called if that moment still counted.
  vi.advanceTimersByTime(2 * MINUTE)
  end(null)
  vi.advanceTimersByTime(2 * HOUR)
  expect(ended).not.toHaveBeenCalled()
})
