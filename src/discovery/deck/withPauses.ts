import { backoff } from '#/lib/backoff'

/** Runs something that may be called very often, with increasing pauses. `calm` resets the pause once it has helped. */
export function withPauses(run: () => void) {
  const pauses = backoff()
  let pause = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    ask(): void {
      timer ??= setTimeout(() => {
        timer = undefined
        pause = pauses.next()
        run()
      }, pause)
    },
    calm(): void {
      pause = 0
      pauses.reset()
    },
    stop: (): void => clearTimeout(timer),
  }
}
