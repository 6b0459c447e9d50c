import { MINUTE, SECOND } from './time'

/** The pauses between attempts, in ms: each is twice as long as the one before. */
export function backoff({ first = 2 * SECOND, longest = MINUTE } = {}) {
  let pause = first
  return {
    next(): number {
      const current = pause
      pause = Math.min(longest, 2 * pause)
      return current
    },
    /** After a success, the next failure is retried soon again. */
    reset(): void {
      pause = first
    },
  }
}
