const LOOKS_AGAIN_MS = 80

/** Calls `run` as soon as `busy` returns false, after at least 80 ms. Returns a function that cancels it. */
export function runWhenFree(busy: () => boolean, run: () => void): () => void {
  const timer = setInterval(() => {
    if (busy()) return
    clearInterval(timer)
    run()
  }, LOOKS_AGAIN_MS)
  return () => clearInterval(timer)
}
