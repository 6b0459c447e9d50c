import { isInBackground, onVisibilityChange } from './foreground'

/**
 * Runs something only in the foreground, such as a camera, a video or a timer. `begin` starts it now and after each return, and returns the
 * function that stops it.
 */
export function whileForeground(begin: () => () => void): () => void {
  let end: (() => void) | undefined
  const handleVisibility = (isForeground: boolean) => {
    end?.()
    end = isForeground ? begin() : undefined
  }
  const stop = onVisibilityChange(handleVisibility)
  handleVisibility(!isInBackground())
  return () => {
    stop()
    end?.()
  }
}

/** A timeout that pauses while the app is in the background. Returns a function that cancels it. */
export function foregroundTimeout(run: () => unknown, ms: number): () => void {
  let remainingMs = ms
  const stop = whileForeground(() => {
    const startedAt = performance.now()
    const timer = setTimeout(() => {
      stop()
      run()
    }, remainingMs)
    return () => {
      clearTimeout(timer)
      remainingMs -= performance.now() - startedAt
    }
  })
  return stop
}
