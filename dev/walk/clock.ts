import { vi } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { arePhonesWaiting, giveOwnTimers } from '../phones'

const { setImmediate } = globalThis
const nextTurn = () => new Promise((resolve) => setImmediate(resolve))
/** More than a socket needs to open and to receive its first event. */
const QUIET_TURNS = 20

/** Time passes in steps of this length. Before each step, the server answers all requests. */
const MOMENT_MS = SECOND / 4

/**
 * Time stands still except in these functions, and the timers of the phones and the server move with it. Responses and the loading of code
 * take no time. What should count as later needs `advanceTime` before it. `isAnswering`: for tests without phones, from `standInForTests`.
 */
export function startClock(now: number, isAnswering = () => false) {
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'], now })
  giveOwnTimers()
  async function waitForResponses(): Promise<void> {
    // A response may lead to another request, or to an event over the socket.
    for (let turns = 0; turns < QUIET_TURNS; turns++) {
      await nextTurn()
      if (arePhonesWaiting() || isAnswering()) turns = 0
    }
  }
  const advanceTime = async (ms: number) => {
    for (let left = ms; left > 0; left -= MOMENT_MS) {
      await waitForResponses()
      await vi.advanceTimersByTimeAsync(Math.min(left, MOMENT_MS))
    }
    if (ms) await waitForResponses()
  }
  return {
    advanceTime,
    /** The phones sleep, so their timers stand still. */
    sleep: (ms: number) => void vi.setSystemTime(Date.now() + ms),
    /** Lets time pass until `work` has settled. */
    waitFor: async <T>(work: T | Promise<T>): Promise<T> => {
      let isDone = false
      const end = () => {
        isDone = true
      }
      Promise.resolve(work).then(end, end)
      for (await nextTurn(); !isDone; await advanceTime(MOMENT_MS));
      return work
    },
    /** Lets up to a minute pass until `check` no longer throws. */
    waitUntil: async <T>(check: () => T): Promise<Awaited<T>> => {
      for (const end = Date.now() + MINUTE; ; await vi.advanceTimersByTimeAsync(MOMENT_MS)) {
        await waitForResponses()
        try {
          return await check()
        } catch (error) {
          if (Date.now() > end) throw error
        }
      }
    },
    stop: () => {
      // Node keeps a faked clock, and its timers would keep the apps in memory.
      vi.clearAllTimers()
      vi.useRealTimers()
    },
  }
}
