/*
 * Requests a run over and over with fake timers, to check that its pauses grow until they are
 * reset.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { withPauses } from './withPauses'

afterEach(() => vi.useRealTimers())

test('a request that never helps runs less and less often, and at once again after it has helped', () => {
  vi.useFakeTimers()
  const run = vi.fn()
  const asks = withPauses(run)
  const askRepeatedly = (ms: number) => {
    for (let passed = 0; passed < ms; passed += 100) {
      asks.schedule()
      vi.advanceTimersByTime(100)
    }
  }
  askRepeatedly(60 * 60_000)
  expect(run.mock.calls.length).toBeLessThan(70)
  asks.resetPause()
  // A timer that is already waiting keeps its old pause, so it gets time to fire before the count
  // starts.
  vi.advanceTimersByTime(60_000)
  run.mockClear()
  // The run let through above raised the pause again.
  asks.resetPause()
  askRepeatedly(200)
  expect(run).toHaveBeenCalledOnce()
})
