/** The position of a pointer, and when it was there. */
export type PointerSample = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>

/** The speed is measured over the last part of the movement, in ms. */
const OVER_MS = 16

/**
 * Where the measurement of a pointer's speed starts. `last`: the previous event. A busy phone reports a long movement in a single event.
 * Measured over all of it, a fast swipe at the end would be lost.
 */
export const speedFrom = (move: PointerEvent, last: PointerSample): PointerSample =>
  move.getCoalescedEvents?.().findLast(({ timeStamp }) => move.timeStamp - timeStamp >= OVER_MS) ?? last
