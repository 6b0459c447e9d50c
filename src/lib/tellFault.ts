/**
 * For whoever expects damaged data and goes on without it. An error of the code itself isn't damage: swallowed, it would take the same from
 * everybody, at each start. It is thrown once more, outside, where tests fail by it and the crash reporter hears of it.
 */
export function tellFault(error: unknown): void {
  if (!(error instanceof TypeError || error instanceof ReferenceError)) return
  queueMicrotask(() => {
    throw error
  })
}
