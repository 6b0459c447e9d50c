/** For one question. */
export const QUESTION_MS = 15_000

export const REVEAL_HOLD_WRONG_MS = 1150
/** How long the right answer stays on the screen. Who had it needs less. */
export const revealHoldMs = (right: boolean): number => (right ? 650 : REVEAL_HOLD_WRONG_MS)
