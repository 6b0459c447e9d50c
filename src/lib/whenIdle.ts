/** Without a timeout, some browsers never report that they are idle. */
const WITHIN_MS = 2000
const WITHOUT_IDLE_MS = 50

/** Calls `run` when the browser is idle. Returns a function that cancels it. */
export function whenIdle(run: () => void): () => void {
  if (typeof requestIdleCallback === 'function') {
    const handle = requestIdleCallback(run, { timeout: WITHIN_MS })
    return () => cancelIdleCallback(handle)
  }
  const timer = setTimeout(run, WITHOUT_IDLE_MS)
  return () => clearTimeout(timer)
}
