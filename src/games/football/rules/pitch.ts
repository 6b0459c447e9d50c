/** Lengths are in pitch units. The origin is the top left corner, and y points down. */
export const PITCH = { w: 1.6, h: 1 } as const

/** The area inside the boards. `x0` is side a's goal line, `x1` side b's. */
export const FIELD = { x0: 0.04, y0: 0.04, x1: 1.56, y1: 0.96 } as const

export const GOAL_HALF_WIDTH = 0.16
/** Distance from the goal line to the back of the net. */
export const NET_DEPTH = 0.09

export interface Point {
  x: number
  y: number
}

/** Checks both differences, because as doubles, 0.66 − 0.5 is greater than 0.16, and 0.5 − 0.34 is less. */
export const inGoalMouth = (y: number): boolean => y - 0.5 <= GOAL_HALF_WIDTH && 0.5 - y <= GOAL_HALF_WIDTH

/** The obstacle that a body has hit, if it wasn't another body. It determines the sound. */
export function contactKind({ x, y }: Point): 'board' | 'post' | 'wide' {
  if (x > FIELD.x0 + 0.08 && x < FIELD.x1 - 0.08) return 'board'
  const off = Math.abs(y - 0.5)
  if (off <= 0.212) return 'post'
  return off <= GOAL_HALF_WIDTH * 2.2 ? 'wide' : 'board'
}
