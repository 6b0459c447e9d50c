/**
 * For code that expects damaged data and continues without it. A bug in the code isn't damaged data: if it were ignored, every user would
 * lose the same data at each start. So it is thrown again in a separate task, where it makes tests fail and reaches the crash reporter.
 */
export function rethrowBug(error: unknown): void {
  if (!(error instanceof TypeError || error instanceof ReferenceError)) return
  queueMicrotask(() => {
    throw error
  })
}
