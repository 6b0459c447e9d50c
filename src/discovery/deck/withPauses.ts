import { MINUTE } from '#/lib/time'

const FIRST_PAUSE_MS = 2000
const MAX_PAUSE_MS = MINUTE

/** Runs something that may be called very often, with increasing pauses. `calm` resets the pause once it has helped. */
export function withPauses(run: () => void) {
  let pause = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  return {
    ask(): void {
      timer ??= setTimeout(() => {
        timer = undefined
        pause = Math.min(MAX_PAUSE_MS, Math.max(FIRST_PAUSE_MS, pause * 2))
        run()
      }, pause)
    },
    calm(): void {
      pause = 0
    },
    stop: (): void => clearTimeout(timer),
  }
}
