import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { noteServerDay, onNewDay } from './newDay'

const isHidden = vi.spyOn(document, 'hidden', 'get')
function setVisible(shown: boolean): void {
  isHidden.mockReturnValue(!shown)
  document.dispatchEvent(new Event('visibilitychange'))
}
/** Simulates a sleeping phone: no timers run, but the clock continues. */
const advanceClock = (ms: number) => vi.setSystemTime(Date.now() + ms)

const EVENING = new Date('2026-12-25T23:58+03:30')
const listener = vi.fn()
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: EVENING })
  noteServerDay(null)
  stop = onNewDay(listener)
  setVisible(true)
  listener.mockClear()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

test('while the app is open, a new day is reported once, soon after midnight', () => {
  vi.advanceTimersByTime(2 * MINUTE)
  expect(listener).toHaveBeenCalledTimes(0)
  vi.advanceTimersByTime(HOUR)
  expect(listener).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(3 * DAY)
  expect(listener).toHaveBeenCalledTimes(4)
})

test('in the background no day begins; a user who returns on another day causes one report', () => {
  setVisible(false)
  vi.advanceTimersByTime(2 * DAY)
  expect(listener).toHaveBeenCalledTimes(0)
  setVisible(true)
  expect(listener).toHaveBeenCalledTimes(1)
  setVisible(false)
  advanceClock(MINUTE)
  setVisible(true)
  expect(listener).toHaveBeenCalledTimes(1)
})

test('the server’s new day is reported too, if it begins at another time', () => {
  noteServerDay(EVENING.getTime() + 3 * HOUR + 7 * MINUTE)
  vi.advanceTimersByTime(3 * HOUR)
  expect(listener).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(8 * MINUTE)
  expect(listener).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(12 * HOUR)
  expect(listener).toHaveBeenCalledTimes(2)
})

test('a server that still reports the old day is asked again', () => {
  noteServerDay(EVENING.getTime() - 1)
  vi.advanceTimersByTime(3 * MINUTE)
  expect(listener).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(3 * MINUTE)
  expect(listener).toHaveBeenCalledTimes(2)
})
