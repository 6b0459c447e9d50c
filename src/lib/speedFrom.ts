/** Where a finger was, and when. */
export type FingerPlace = Pick<PointerEvent, 'clientX' | 'clientY' | 'timeStamp'>

/** The last bit of its way says how fast a finger is. */
const OVER_MS = 16

/**
 * From where the speed of a moving finger counts; `last` is where the page heard of it before. A busy phone tells of a longer way at once,
 * and taken over all of that, a throw at its end would be lost.
 */
export const speedFrom = (move: PointerEvent, last: FingerPlace): FingerPlace =>
  move.getCoalescedEvents?.().findLast(({ timeStamp }) => move.timeStamp - timeStamp >= OVER_MS) ?? last
