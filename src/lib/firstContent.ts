/** A page that never says so holds nothing up for longer. */
const LONGEST_MS = 3000

let shown = false
const waiting = new Set<() => void>()

/** Another page opens, and has nothing to show yet. */
export function contentExpected(): void {
  shown = false
}

/** The page that is open has something to show. */
export function contentShown(): void {
  shown = true
  for (const run of waiting) run()
}

/** Runs what would only take network and processor from the page that opens. Gives what calls it off. */
export function afterFirstContent(run: () => void): () => void {
  const stop = () => {
    clearTimeout(timer)
    waiting.delete(go)
  }
  const go = () => {
    stop()
    run()
  }
  const timer = setTimeout(go, shown ? 0 : LONGEST_MS)
  waiting.add(go)
  return stop
}
