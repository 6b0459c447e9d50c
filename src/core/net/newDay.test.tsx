import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { noteServerDay, onNewDay } from './newDay'

const isHidden = vi.spyOn(document, 'hidden', 'get')
function show(shown: boolean): void {
  isHidden.mockReturnValue(!shown)
  document.dispatchEvent(new Event('visibilitychange'))
}
/** A phone sleeps: no timer runs, and the clock goes on. */
const sleep = (ms: number) => vi.setSystemTime(Date.now() + ms)

const EVENING = new Date('2026-12-25T23:58+03:30')
const told = vi.fn()
let stop = () => {}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now: EVENING })
  noteServerDay(null)
  stop = onNewDay(told)
  show(true)
  told.mockClear()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

test('while the app is open, a new day is told soon after midnight, each once', () => {
  vi.advanceTimersByTime(2 * MINUTE)
  expect(told).toHaveBeenCalledTimes(0)
  vi.advanceTimersByTime(HOUR)
  expect(told).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(3 * DAY)
  expect(told).toHaveBeenCalledTimes(4)
})

test('out of sight no day begins; whoever returns on another one hears of it once', () => {
  show(false)
  vi.advanceTimersByTime(2 * DAY)
  expect(told).toHaveBeenCalledTimes(0)
  show(true)
  expect(told).toHaveBeenCalledTimes(1)
  show(false)
  sleep(MINUTE)
  show(true)
  expect(told).toHaveBeenCalledTimes(1)
})

test('where the server’s day ends at another time, that is told too', () => {
  noteServerDay(EVENING.getTime() + 3 * HOUR + 7 * MINUTE)
  vi.advanceTimersByTime(3 * HOUR)
  expect(told).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(8 * MINUTE)
  expect(told).toHaveBeenCalledTimes(2)
  vi.advanceTimersByTime(12 * HOUR)
  expect(told).toHaveBeenCalledTimes(2)
})

test('a server that is late with its new day is asked again', () => {
  noteServerDay(EVENING.getTime() - 1)
  vi.advanceTimersByTime(3 * MINUTE)
  expect(told).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(3 * MINUTE)
  expect(told).toHaveBeenCalledTimes(2)
})
