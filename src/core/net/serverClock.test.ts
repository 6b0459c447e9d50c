import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'

const NOW = 1_700_000_000_000

const entries = giveLocalStorage()
let clock: typeof import('./serverClock')
beforeEach(async () => {
  entries.clear()
  vi.useFakeTimers({ now: NOW })
  vi.resetModules()
  clock = await import('./serverClock')
})

test.each([
  ['taken, with half the trip', [[60_000, 200]], 60_100],
  ['too small a difference', [[1200, 0]], 0],
  ['a trip of over eight seconds', [[60_000, 8001]], 0],
  ['no time', [[Number.NaN, 10]], 0],
  [
    'only a quicker one replaces it',
    [
      [60_000, 100],
      [90_000, 100],
      [70_000, 99],
    ],
    70_050,
  ],
])('sample: %s', (_, samples, offset) => {
  for (const [ahead, trip] of samples) clock.noteServerTime(NOW + ahead!, trip!)
  expect(clock.serverNow()).toBe(NOW + offset)
})

test('a phone whose clock was set back takes the next sample, however slow', () => {
  vi.setSystemTime(NOW + 86_400_000)
  clock.noteServerTime(NOW, 10)
  vi.setSystemTime(NOW)
  clock.noteServerTime(NOW, 500)
  expect(clock.serverNow()).toBe(NOW)
})

test('an old sample gives way to a slower one, which is then the best', () => {
  clock.noteServerTime(NOW + 60_000, 10)
  vi.advanceTimersByTime(300_001)
  clock.noteServerTime(Date.now() + 30_000, 500)
  expect(clock.serverNow() - Date.now()).toBe(30_250)
  clock.noteServerTime(Date.now() + 20_000, 400)
  expect(clock.serverMsUntil(Date.now() + 20_200 + 5)).toBe(5)
  expect([clock.serverMsUntil(5), clock.serverMsUntil(null)]).toEqual([0, 0])
})

test('the next start is right before anything was answered', async () => {
  const heard = vi.fn()
  clock.onClockSet(heard)
  clock.noteServerTime(NOW - 86_400_000, 10)
  clock.noteServerTime(NOW - 86_400_000, 5)
  expect(heard).toHaveBeenCalledOnce()
  vi.resetModules()
  clock = await import('./serverClock')
  expect(clock.serverNow()).toBe(NOW - 86_400_000 + 5)
})
