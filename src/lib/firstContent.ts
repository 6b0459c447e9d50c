/** The longest wait in ms, for pages that never report their content. */
const MAX_MS = 3000

let shown = false
const waiting = new Set<() => void>()

/** Call this when a page opens that has nothing to show yet. */
export function contentExpected(): void {
  shown = false
}

/** Call this when the open page has something to show. */
export function contentShown(): void {
  shown = true
  for (const run of waiting) run()
}

/**
 * Runs a task once the open page has content, because it would compete with the page for network and CPU. Returns a function that cancels
 * it.
 */
export function afterFirstContent(run: () => void): () => void {
  const stop = () => {
    clearTimeout(timer)
    waiting.delete(runNow)
  }
  const runNow = () => {
    stop()
    run()
  }
  const timer = setTimeout(runNow, shown ? 0 : MAX_MS)
  waiting.add(runNow)
  return stop
}
