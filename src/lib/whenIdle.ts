const WITHIN_MS = 2000
const WITHOUT_IDLE_MS = 50

/** Runs it when there is nothing better to do. Gives what calls it off. */
export function whenIdle(run: () => void): () => void {
  if (typeof requestIdleCallback === 'function') {
    const handle = requestIdleCallback(run, { timeout: WITHIN_MS })
    return () => cancelIdleCallback(handle)
  }
  const timer = setTimeout(run, WITHOUT_IDLE_MS)
  return () => clearTimeout(timer)
}
