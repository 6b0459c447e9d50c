/** Start time of each slide in the animation, and the animation's length. In seconds. */
export const STAGE_SLIDE_TIMES = [0, 1.75, 5.15] as const
export const STAGE_LENGTH_S = 9.2
/** The frame at which the animation stops, as a fraction of all frames. */
export const STAGE_STILL_AT = 0.855

/** Height of the sign-in sheet: initially as a fraction of the screen, and its maximum in percent. */
export const STAGE_SHEET_FRACTION = 0.62
export const STAGE_SHEET_MAX = 88

/** The slide for a time of the animation. */
export function stageSlideAt(seconds: number): number {
  if (seconds >= STAGE_SLIDE_TIMES[2]) return 2
  return seconds >= STAGE_SLIDE_TIMES[1] ? 1 : 0
}
