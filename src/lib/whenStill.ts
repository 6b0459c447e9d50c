import { whenIdle } from './whenIdle'

const STILL_MS = 500

/** Runs it when nobody has touched the screen for a moment and there is nothing better to do. Gives what calls it off. */
export function whenStill(run: () => void): () => void {
  const listening = new AbortController()
  let timer: ReturnType<typeof setTimeout> | undefined
  let callOff = () => {}
  function stop(): void {
    listening.abort()
    clearTimeout(timer)
    callOff()
  }
  function wait(): void {
    clearTimeout(timer)
    callOff()
    timer = setTimeout(() => {
      callOff = whenIdle(() => {
        stop()
        run()
      })
    }, STILL_MS)
  }
  for (const name of ['pointerdown', 'pointerup', 'pointercancel', 'keydown'] as const)
    addEventListener(name, wait, { capture: true, passive: true, signal: listening.signal })
  wait()
  return stop
}
