export type TiltSide = 'portrait' | 'left' | 'right'

const DEGREE = Math.PI / 180
/** A phone that is flatter than this has no upper side. */
const MIN_TILT = 0.57

/**
 * The side to which the picture on the screen is rotated. `beta` and `gamma` are the device's orientation in degrees. `screenAngle` is how
 * far the system has rotated the picture already: 90° or 270° on a tablet that is made for landscape and held upright. Between two sides,
 * the previous one stays. Null if the device lies flat.
 */
export function tiltOf(beta: number, gamma: number, screenAngle: number, now: TiltSide): TiltSide | null {
  const x = -Math.cos(beta * DEGREE) * Math.sin(gamma * DEGREE)
  const y = Math.sin(beta * DEGREE)
  if (Math.hypot(x, y) < MIN_TILT) return null
  const turned = Math.atan2(x, y) / DEGREE - screenAngle
  const angle = ((turned + 540) % 360) - 180
  const off = Math.abs(angle)
  if (off > 135) return now
  if (off >= 62) return angle > 0 ? 'left' : 'right'
  return off <= 28 ? 'portrait' : now
}

const SETTLED_MS = 450
const AFTER_TOUCH_MS = 700

/** Follows the orientation. A new one applies after it has lasted for a while, but not during or right after a touch. */
export function tiltFollower(screenAngle: number) {
  let side: TiltSide = 'portrait'
  let coming: { to: TiltSide; since: number } | null = null
  let fingers = 0
  let touchedAt = Number.NEGATIVE_INFINITY
  return {
    pressFinger: () => void fingers++,
    liftFinger(now: number): void {
      fingers = Math.max(0, fingers - 1)
      touchedAt = now
    },
    turnPhone(beta: number, gamma: number, now: number): TiltSide {
      const to = tiltOf(beta, gamma, screenAngle, side)
      if (to === null || to === side) coming = null
      else if (coming?.to !== to) coming = { to, since: now }
      else if (now - coming.since >= SETTLED_MS && fingers === 0 && now - touchedAt >= AFTER_TOUCH_MS) {
        side = to
        coming = null
      }
      return side
    },
  }
}
