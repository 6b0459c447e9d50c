const LOOKS_AGAIN_MS = 80

/** Runs it as soon as nothing else needs every frame, at the earliest after a moment. Gives what calls it off. */
export function onceFree(busy: () => boolean, run: () => void): () => void {
  const timer = setInterval(() => {
    if (busy()) return
    clearInterval(timer)
    run()
  }, LOOKS_AGAIN_MS)
  return () => clearInterval(timer)
}
