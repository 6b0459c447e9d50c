/** Lengths are in pitch units, from the top left corner; y grows downwards. */
export const PITCH = { w: 1.6, h: 1 } as const

/** What the boards enclose. The goal lines are `x0`, which side a defends, and `x1`. */
export const FIELD = { x0: 0.04, y0: 0.04, x1: 1.56, y1: 0.96 } as const

export const GOAL_HALF_WIDTH = 0.16
/** How far behind its goal line a net stops the ball. */
export const NET_DEPTH = 0.09

export interface Point {
  x: number
  y: number
}

/** Both differences, because in doubles 0.66 − 0.5 lies above 0.16 and 0.5 − 0.34 below it. */
export const inGoalMouth = (y: number): boolean => y - 0.5 <= GOAL_HALF_WIDTH && 0.5 - y <= GOAL_HALF_WIDTH

/** What a hit without a partner struck, for its sound. */
export function contactKind({ x, y }: Point): 'board' | 'post' | 'wide' {
  if (x > FIELD.x0 + 0.08 && x < FIELD.x1 - 0.08) return 'board'
  const off = Math.abs(y - 0.5)
  if (off <= 0.212) return 'post'
  return off <= GOAL_HALF_WIDTH * 2.2 ? 'wide' : 'board'
}
