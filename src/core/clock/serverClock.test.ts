/*
 * Checks how samples of the server's time become a correction, while the phone's clock stands
 * still at `NOW` unless a test moves it. The module keeps its state in variables and in storage,
 * so each test starts with empty storage and a new copy. Importing again without clearing the
 * storage acts as a restart.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'

const NOW = 1_700_000_000_000

const entries = giveLocalStorage()
let clock: typeof import('./serverClock')
beforeEach(async () => {
  entries.clear()
  vi.useFakeTimers({ now: NOW })
  // Without this, the import would return the copy of the previous test, with its correction. The
  // storage is cleared first because the module reads it while loading.
  vi.resetModules()
  clock = await import('./serverClock')
})

test.each([
  ['the server’s time is used, plus half of the round trip', [[60_000, 200]], 60_100],
  ['a small difference is ignored', [[1200, 0]], 0],
  ['a response that took over eight seconds is ignored', [[60_000, 8001]], 0],
  [
    'a slow response that fits a corrected clock doesn’t shift it',
    [
      [60_000, 100],
      [54_000, 7000],
    ],
    60_050,
  ],
  ['a slow response doesn’t shift a clock that is right', [[-6500, 7000]], 0],
  [
    'a response that contradicts the correction replaces it, however slow it is',
    [
      [60_000, 10],
      [3_600_000, 500],
    ],
    3_600_250,
  ],
])('clock correction: %s', (_, samples, offset) => {
  for (const [ahead, trip] of samples) clock.noteServerTime(NOW + ahead!, trip!)
  expect(clock.serverNow()).toBe(NOW + offset)
})

test('a phone whose clock was set back takes the next sample, however slow', () => {
  vi.setSystemTime(NOW + 86_400_000)
  clock.noteServerTime(NOW, 10)
  vi.setSystemTime(NOW)
  // The old offset is about minus one day, below the new difference of 0, so the sample
  // contradicts it. The new offset is 250 ms, which is small enough to be ignored.
  clock.noteServerTime(NOW, 500)
  expect(clock.serverNow()).toBe(NOW)
})

test('the remaining time is 0 for a moment that has passed, and for a missing one', () => {
  clock.noteServerTime(NOW + 20_000, 0)
  expect([NOW + 20_005, 5, null].map(clock.serverMsUntil)).toEqual([5, 0, 0])
})

test('a missing server time is reported once, and a deadline corrects the clock instead', async () => {
  const crash = await import('#/core/crash')
  const report = vi.spyOn(crash, 'captureError').mockReturnValue()
  clock.noteServerTime(Number.NaN, 10)
  clock.noteServerTime(Number.NaN, 10)
  expect(report).toHaveBeenCalledOnce()

  clock.noteDeadline(NOW + 4000, 15_000)
  expect(clock.serverNow()).toBe(NOW)
  // About -3,585 seconds are left, less than -15, so the offset becomes the end minus the length:
  // one hour back.
  clock.noteDeadline(NOW - 3_600_000 + 15_000, 15_000)
  expect(clock.serverNow()).toBe(NOW - 3_600_000)
  clock.noteServerTime(NOW, 10)
  clock.noteDeadline(NOW - 3_600_000, 15_000)
  expect(clock.serverNow()).toBe(NOW)
})

test('the correction applies at the next start before any response', async () => {
  const listener = vi.fn()
  clock.onClockSet(listener)
  clock.noteServerTime(NOW - 86_400_000, 10)
  // The kept offset is 5 ms above this difference and within its tolerance, so nothing changes and
  // the listener isn't called again.
  clock.noteServerTime(NOW - 86_400_000, 5)
  expect(listener).toHaveBeenCalledOnce()
  vi.resetModules()
  clock = await import('./serverClock')
  expect(clock.serverNow()).toBe(NOW - 86_400_000 + 5)
})
