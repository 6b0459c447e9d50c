/** How browsers and Node name a broken connection, also while code is loading. */
const BROKEN_CONNECTION = /^(failed to fetch|network ?error|load failed|fetch failed|terminated)/i

/** Whether the code itself has failed, and not the connection, the server or stored data. */
export const isBug = (error: unknown): error is Error =>
  [TypeError, ReferenceError, RangeError].some((kind) => error instanceof kind) && !BROKEN_CONNECTION.test((error as Error).message)

/** The same error may pass several places. */
const rethrown = new WeakSet<Error>()

/**
 * For code that expects a failure, such as a missing response or damaged data, and continues without it. A bug would look the same, and
 * nobody would hear of it, although every user has it. So it is thrown again in a separate task, where it makes tests fail and reaches the
 * crash reporter. Expected failures aren't logged, because the browser's console lists failed requests, and each crash report the latest.
 */
export function rethrowBug(error: unknown): void {
  if (!isBug(error) || rethrown.has(error)) return
  rethrown.add(error)
  queueMicrotask(() => {
    throw error
  })
}

/** For failures that a value stands for: `fetchPage().catch(orElse(null))`. */
export const orElse =
  <const T>(value: T) =>
  (error: unknown): T => {
    rethrowBug(error)
    return value
  }
