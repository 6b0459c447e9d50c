/** When each launch slide's part of the scene begins, and how long the scene is. In seconds. */
export const STAGE_SLIDE_TIMES = [0, 1.75, 5.15] as const
export const STAGE_LENGTH_S = 9.2
/** Where the scene comes to rest, as a fraction of its frames. */
export const STAGE_STILL_AT = 0.855

/** The sign-in sheet's height: where it starts, as a fraction of the screen's, and the most that it grows to, in percent. */
export const STAGE_SHEET_FRACTION = 0.62
export const STAGE_SHEET_MAX = 88

/** The launch slide that belongs to a time of the scene. */
export function stageSlideAt(seconds: number): number {
  if (seconds >= STAGE_SLIDE_TIMES[2]) return 2
  return seconds >= STAGE_SLIDE_TIMES[1] ? 1 : 0
}
