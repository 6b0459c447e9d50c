/*
 * Checks at which times the hooks render, while fake time advances in steps of 100 ms.
 * `renderClock` collects the times that `useNow` returns, relative to `START`. The clock starts
 * 300 ms after a full second, so that the first wait shows whether ticks are aligned. The clock
 * correction belongs to a module that all tests share, so it is reset after each one.
 */
import { useLayoutEffect } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { noteServerTime } from './serverClock'
import { useNow, useSecondsUntil } from './useNow'

const START = 1_700_000_000_000
const isHidden = vi.spyOn(document, 'hidden', 'get')
function setHidden(hidden: boolean): void {
  isHidden.mockReturnValue(hidden)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  isHidden.mockReturnValue(false)
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: START + 300 })
})
afterEach(() => {
  vi.useRealTimers()
  // Must follow the return to real time, because the sample has to equal the phone's real clock to
  // bring the offset back to about 0.
  noteServerTime(Date.now(), 0)
})

type Asked = [every: number | false, until?: number | null]

/** Records the hook's time at each render, relative to the start. */
async function renderClock(...args: Asked) {
  const seen: number[] = []
  const hook = await renderHook(
    (now: Asked = args) => {
      const at = useNow(...now) - START
      // A render that returns the same time isn't recorded, so the list shows changes of the time,
      // not the number of renders.
      if (at !== seen.at(-1)) seen.push(at)
    },
    { initialProps: args },
  )
  /** In small steps, because a single one would cause only one render. */
  async function advanceTime(ms: number): Promise<void> {
    for (let gone = 0; gone < ms; gone += 100) await hook.act(async () => void (await vi.advanceTimersByTimeAsync(100)))
  }
  return { seen, advanceTime, ...hook }
}

// With an end at 2500, 2200 ms are left at 300. The remainder of 200 gives the tick at 500, and
// then whole seconds follow until 2500.
test.each([
  ['at every full second', SECOND, undefined, [300, 1000, 2000, 3000]],
  ['whenever a full number of seconds is left, and for the last time at the end', SECOND, START + 2500, [300, 500, 1500, 2500]],
  ['only at the end, if that comes before the first interval', MINUTE, START + 1700, [300, 1700]],
  ['only once while it is switched off', false, undefined, [300]],
  ['only once while the end is unknown', SECOND, null, [300]],
  ['only once after the end', SECOND, START, [300]],
] as const)('it renders %s', async (_, every, until, seen) => {
  const hook = await renderClock(every, until)
  await hook.advanceTime(3000)
  expect(hook.seen).toEqual(seen)
})

test('it notices when the clock is corrected between its first rendering and its effect', async () => {
  const { result } = await renderHook(() => {
    // A layout effect runs before the effect in `useNow` subscribes to corrections, so only the
    // comparison inside that effect can notice this one.
    useLayoutEffect(() => noteServerTime(Date.now() + HOUR, 0), [])
    return useNow(MINUTE) - START
  })
  expect(result.current).toBeGreaterThanOrEqual(HOUR)
})

test('it pauses while the page is hidden, and is right when it shows again', async () => {
  const { seen, advanceTime, act } = await renderClock(SECOND)
  await act(() => setHidden(true))
  await advanceTime(5 * SECOND)
  await act(() => setHidden(false))
  await advanceTime(SECOND)
  expect(seen).toEqual([300, 5300, 6000])
})

test('it is right as soon as it starts', async () => {
  const { seen, advanceTime, rerender } = await renderClock(false)
  await advanceTime(5 * SECOND)
  await rerender([MINUTE])
  expect(seen).toEqual([300, 5300])
})

test('it follows a clock correction, even after its end', async () => {
  const { result, act } = await renderHook(() => useSecondsUntil(START + 10 * SECOND))
  expect(result.current).toBe(10)
  await act(() => noteServerTime(START + MINUTE, 0))
  expect(result.current).toBe(0)
  // The end has passed, so no timer is running. The next sample moves the clock back to 4 seconds
  // after the start, and only the subscription to corrections can bring the 6 remaining seconds
  // back.
  vi.setSystemTime(START + 10 * MINUTE)
  await act(() => noteServerTime(START + 4 * SECOND, 0))
  expect(result.current).toBe(6)
})
