/** The time limit for one question. */
export const QUESTION_MS = 15_000

export const REVEAL_HOLD_WRONG_MS = 1150
/** How long the correct answer stays visible. It is shorter for a player who knew it. */
export const revealHoldMs = (right: boolean): number => (right ? 650 : REVEAL_HOLD_WRONG_MS)

/** How long the reel of faces spins, and how long the found opponent is shown before the match can start. */
export const REEL_SPIN_MS = 2100
export const FOUND_HOLD_MS = 2740
/** After this time, the match starts by itself. */
export const READY_SECONDS = 10

/** The intro before a match: both players enter, 3, 2, 1, both leave. */
const COUNT_MS = 1000
const HOLD_MS = 420
const PART_MS = 380
export const introTiming = (entry: number) => {
  const digits = [entry, entry + COUNT_MS, entry + 2 * COUNT_MS] as const
  const part = digits[2] + HOLD_MS
  const total = part + PART_MS
  return { digits, part, total, impact: entry / total }
}
