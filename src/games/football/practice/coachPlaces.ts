import { clamp } from '#/lib/clamp'
import { quantizeShot } from '../rules/impulse'
import type { Point } from '../rules/pitch'
import { BALL, BALL_RADIUS, DISC_RADIUS, type Spot } from '../rules/world'
import { type PitchView, toScreen } from '../stage/pitchView'
import { coachPull, coachTarget, type Drill, drillState } from './drills'
import { previewShot } from './previewShot'

interface Hole extends Point {
  r: number
}

interface CoachPlaces {
  disc: Point
  ball: Point
  /** The ball's path, as the `points` of a polyline. */
  way: string
  /** End of the suggested pull. */
  hand: Point
  /** Areas that aren't darkened. */
  holes: Hole[]
  /** The line that the ball should cross, from one side of the pitch to the other. */
  line: [Point, Point] | null
}

/** Positions for the coach's hints in a drill, in px. */
export function coachPlaces(view: PitchView, drill: Drill, bodies: readonly Spot[]): CoachPlaces {
  const { s } = view
  const toCanvas = (x: number, y: number) => toScreen(view, x, y)
  const spot = bodies[0]!
  const ballSpot = bodies[BALL]!
  const disc = toCanvas(...spot)
  const ball = toCanvas(...ballSpot)
  const to = coachTarget(drill, ballSpot)
  const target = toCanvas(to.x, to.y)
  const pull = coachPull(drill, spot, ballSpot)
  const clears = drill.win === 'clear'
  return {
    disc,
    ball,
    way: (drill.shown ? demoPath(drill, bodies) : [ballSpot, [to.x, to.y] as const])
      .map((at) => toCanvas(...at))
      .map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`)
      .join(' '),
    hand: toCanvas(spot[0] + pull.x, spot[1] + pull.y),
    holes: [
      { ...disc, r: 2.4 * DISC_RADIUS * s },
      { ...ball, r: 2.6 * BALL_RADIUS * s },
      ...(clears ? [] : [{ ...target, r: 0.16 * 1.35 * s }]),
    ],
    line: clears ? [toCanvas(drill.line, 0), toCanvas(drill.line, 1)] : null,
  }
}

function demoPath(drill: Drill, bodies: readonly Spot[]): Spot[] {
  const [angle, pull] = drill.shown!
  const shot = quantizeShot({ x: Math.cos(angle), y: Math.sin(angle) }, pull)
  return previewShot(drill, { ...drillState(drill), bodies: [...bodies] }, { disc: 0, ...shot, pull }).path
}

/** Distance from the hand's fingertip, which is its reference point, to the wrist. */
const HAND = 56

/** Position of the coach's card: below the hand if there is space, otherwise above the ball or the line. */
export function cardPlace(disc: Point, drill: CoachPlaces | null, scale: number, size: { w: number; h: number }) {
  const width = Math.min(300, size.w - 32)
  const below = drill ? Math.max(drill.hand.y, disc.y) + HAND : disc.y + 60
  const highest = drill?.line?.[0].y ?? Math.min(disc.y, drill?.ball.y ?? disc.y)
  return {
    width,
    top: below + 96 <= size.h ? below : Math.max(80, highest - 2 * DISC_RADIUS * scale - 110),
    left: clamp(disc.x - width / 2, 16, size.w - width - 16),
  }
}
