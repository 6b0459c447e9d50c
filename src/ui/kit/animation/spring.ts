export interface Spring {
  stiffness: number
  damping: number
  mass?: number
}

export interface Pulled {
  at: number
  /** Per second. */
  speed: number
}

/** The position and speed after a spring has pulled for `ms`. */
export function advanceSpring({ at, speed }: Pulled, to: number, { stiffness, damping, mass = 1 }: Spring, ms: number): Pulled {
  for (let step = 0; step < ms; step++) {
    speed += ((to - at) * stiffness - speed * damping) / mass / 1000
    at += speed / 1000
  }
  return { at, speed }
}

export const isAtRest = ({ at, speed }: Pulled, to: number): boolean => Math.abs(to - at) < 0.002 && Math.abs(speed) < 0.02
