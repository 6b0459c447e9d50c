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

const SAMPLE_MS = 12
const MAX_MS = 3000

/** The same movement as a duration and an easing, for animations run by the browser. */
export function springTiming(spring: Spring): { duration: number; easing: string } {
  let now: Pulled = { at: 0, speed: 0 }
  const way = [0]
  while (!isAtRest(now, 1) && way.length * SAMPLE_MS < MAX_MS) {
    now = advanceSpring(now, 1, spring, SAMPLE_MS)
    way.push(Number(now.at.toFixed(4)))
  }
  return { duration: way.length * SAMPLE_MS, easing: `linear(${way.join()}, 1)` }
}
