import { quantizeShot } from '../rules/impulse'
import type { Point } from '../rules/pitch'
import { DISC_RADIUS, discBodyIndex, type FootballSide } from '../rules/world'

/** Length of a full pull, in pitch units. */
export const MAX_DRAG = 0.3
/** Below this pull, a release doesn't shoot. */
export const MIN_PULL = 0.035

/** A disc that is being pulled back. It will be shot in the opposite direction. */
export interface Drag {
  /** Index of the disc among all bodies. */
  disc: number
  to: Point
  /** From 0 to 1. */
  pull: number
}

/** The shot that a release would make now. */
export interface AimPreview {
  /** Index within the side, 0 to 4. */
  disc: number
  ix: number
  iy: number
  pull: number
}

const distance = (one: Point, other: Point): number => Math.hypot(other.x - one.x, other.y - one.y)

/** The side's disc that is nearest to a touch; null if none is close enough. */
export function nearestDisc(at: readonly Point[], side: FootballSide, point: Point): number | null {
  let found: number | null = null
  let least = 1.7 * DISC_RADIUS
  for (let disc = 0; disc < 5; disc++) {
    const index = discBodyIndex(side, disc)
    const away = distance(at[index]!, point)
    if (away >= least) continue
    least = away
    found = index
  }
  return found
}

export function pullBack(disc: number, center: Point, finger: Point): Drag {
  const length = distance(center, finger)
  const within = Math.min(length, MAX_DRAG)
  const share = length > 0 ? within / length : 1
  return {
    disc,
    to: { x: center.x + (finger.x - center.x) * share, y: center.y + (finger.y - center.y) * share },
    pull: within / MAX_DRAG,
  }
}

export function aimOf({ disc, to, pull }: Drag, center: Point): AimPreview | null {
  if (pull < MIN_PULL) return null
  const { ix, iy } = quantizeShot({ x: center.x - to.x, y: center.y - to.y }, pull)
  return ix || iy ? { disc: disc % 5, ix, iy, pull } : null
}
