import { clamp } from '#/lib/clamp'
import { SOCKET_ANGLE } from './wheelTables'

/** Full rotations before the last one, and the duration. */
export const WHEEL_SPIN = { full: { turns: 5, ms: 4200 }, lite: { turns: 3, ms: 2800 } } as const
export const WHEEL_EASING = 'cubic-bezier(0.22, 1, 0.36, 1)'
/** Ticks closer together than this are skipped. */
const TICK_GAP_MS = 55

/** Returns the angle in degrees, from 0 to below 360. */
export const normalizeAngle = (angle: number): number => ((angle % 360) + 360) % 360

/** A point in a box of 100 by 100 units. Angles are measured clockwise from the top, around the centre. */
export function polarPoint(angle: number, radius: number): readonly [x: number, y: number] {
  const turned = ((angle - 90) * Math.PI) / 180
  return [50 + Math.cos(turned) * radius, 50 + Math.sin(turned) * radius]
}

/** The inverse of the easing: the fraction of the time after which this fraction of the rotation is done. */
export const spinTimeAt = (share: number): number => 1 - (1 - share) ** (1 / 5)

/** The final angle at which a socket is at the needle, after `rounds` full rotations. */
export const turnTo = (from: number, socket: number, rounds: number): number =>
  from + rounds * 360 + normalizeAngle(-socket * SOCKET_ANGLE - from)

/** When the needle ticks, in ms after the start. */
export function tickTimes(from: number, to: number, duration: number): number[] {
  const times: number[] = []
  for (let angle = Math.ceil(from / SOCKET_ANGLE) * SOCKET_ANGLE; angle <= to; angle += SOCKET_ANGLE) {
    const at = spinTimeAt((angle - from) / (to - from)) * duration
    if (!times.length || at - times.at(-1)! >= TICK_GAP_MS) times.push(at)
  }
  return times
}

/** The needle is pushed aside and swings back. The more time since the last tick, the further it swings. */
export function needleSwing(gap: number): { keyframes: Keyframe[]; duration: number } {
  const far = Math.min(28, 10 + gap / 9)
  const soft = 'cubic-bezier(0.45, 0, 0.55, 1)'
  const createKeyframe = (share: number, offset: number, easing = soft) => ({ transform: `rotate(${share * far}deg)`, offset, easing })
  return {
    keyframes: [
      createKeyframe(0, 0, 'cubic-bezier(0.05, 0.85, 0.15, 1)'),
      createKeyframe(1, 0.14),
      createKeyframe(-0.55, 0.38),
      createKeyframe(0.28, 0.6),
      createKeyframe(-0.12, 0.8),
      createKeyframe(0, 1),
    ],
    duration: clamp(80 + 1.3 * gap, 90, 300),
  }
}
