/** For one question. */
export const QUESTION_MS = 15_000

export const REVEAL_HOLD_WRONG_MS = 1150
/** How long the right answer stays on the screen. Who had it needs less. */
export const revealHoldMs = (right: boolean): number => (right ? 650 : REVEAL_HOLD_WRONG_MS)

/** How long the faces fly by, and how long an opponent who was found is shown before the match can begin. */
export const REEL_SPIN_MS = 2100
export const FOUND_HOLD_MS = 2740
/** Then it begins by itself. */
export const READY_SECONDS = 10

/** The words before a match: both enter, 3, 2, 1, both part. */
const COUNT_MS = 1000
const HOLD_MS = 420
const PART_MS = 380
export const introTiming = (entry: number) => {
  const digits = [entry, entry + COUNT_MS, entry + 2 * COUNT_MS] as const
  const part = digits[2] + HOLD_MS
  const total = part + PART_MS
  return { digits, part, total, impact: entry / total }
}
