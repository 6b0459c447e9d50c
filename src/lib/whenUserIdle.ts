import { whenIdle } from './whenIdle'

const STILL_MS = 500

/** Calls `run` when the user hasn't touched the screen for a moment and the browser is idle. Returns a function that cancels it. */
export function whenUserIdle(run: () => void): () => void {
  const listening = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  let cancel = () => {}
  function stop(): void {
    listening.abort()
    clearTimeout(timer)
    cancel()
  }
  function waitForIdle(): void {
    clearTimeout(timer)
    cancel()
    timer = setTimeout(() => {
      cancel = whenIdle(() => {
        stop()
        run()
      })
    }, STILL_MS)
  }
  for (const name of ['pointerdown', 'pointerup', 'pointercancel', 'keydown'] as const)
    addEventListener(name, waitForIdle, { capture: true, passive: true, signal: listening.signal })
  waitForIdle()
  return stop
}
