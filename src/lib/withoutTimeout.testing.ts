import { onTestFinished } from 'vitest'

/** The longest possible timeout. */
const NEVER_MS = 2 ** 31 - 1

/**
 * Timeouts of exactly `ms` never end while the test runs, so it doesn't have to be quicker than them. All others go on. With fake timers,
 * those that the app starts meanwhile would be lost, and with them the end of its pauses.
 */
export function withoutTimeout(ms: number): void {
  const start = globalThis.setTimeout
  globalThis.setTimeout = ((run: () => void, wait?: number, ...rest: unknown[]) =>
    start(run, wait === ms ? NEVER_MS : wait, ...rest)) as typeof setTimeout
  onTestFinished(() => {
    globalThis.setTimeout = start
  })
}
