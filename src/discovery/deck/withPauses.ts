import { backoff } from '#/lib/backoff'

/** Runs something that may be called very often, with increasing pauses. `resetPause` resets the pause once it has helped. */
export function withPauses(run: () => void) {
  const pauses = backoff()
  let pause = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    schedule(): void {
      timer ??= setTimeout(() => {
        timer = undefined
        pause = pauses.next()
        run()
      }, pause)
    },
    resetPause(): void {
      pause = 0
      pauses.reset()
    },
    stop: (): void => clearTimeout(timer),
  }
}
