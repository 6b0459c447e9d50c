import { onTestFinished, vi } from 'vitest'

/** Collects what the crash reporter would get. Without this, a rethrown bug makes the test fail. */
export function catchRethrownBugs(): unknown[] {
  const bugs: unknown[] = []
  const { queueMicrotask } = globalThis
  vi.stubGlobal('queueMicrotask', (task: () => void) =>
    queueMicrotask(() => {
      try {
        task()
      } catch (error) {
        bugs.push(error)
      }
    }),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  return bugs
}
