import { type FootballState, newFootballState } from '../rules/footballState'
import { impulseToVector, shotStrength } from '../rules/impulse'
import { FIELD, type Point } from '../rules/pitch'
import { BALL, BALL_RADIUS, DISC_RADIUS, type FootballSide, type Spot } from '../rules/world'
import { MAX_DRAG } from '../stage/aim'
import type { Shot } from './pickBotShot'

export interface Drill {
  id: 'aim' | 'power' | 'angle' | 'defend'
  /** The user shoots the first disc. */
  bodies: readonly Spot[]
  /** `score`: hit the opponent's goal. `clear`: move the ball beyond the line. */
  win: 'score' | 'clear'
  /** Position of the line along the pitch, for `clear` drills. */
  line: number
  /** The angle in radians and the pull of the shot that the coach shows. Needed if the disc can't get straight behind the ball. */
  shown?: readonly [angle: number, pull: number]
}

const RESTING: readonly Spot[] = [
  [0.1, 0.12],
  [0.1, 0.26],
  [0.1, 0.74],
  [0.1, 0.88],
]
/** Positions for opponents that the drill doesn't need. */
const PARKED: readonly Spot[] = [
  [1.1, 0.1],
  [1.3, 0.12],
  [1.3, 0.88],
  [1.46, 0.14],
  [1.46, 0.86],
]

const createDrill = (id: Drill['id'], disc: Spot, ball: Spot, opponents: readonly Spot[] = [], win: Drill['win'] = 'score'): Drill => ({
  id,
  bodies: [disc, ...RESTING, ...[...opponents, ...PARKED].slice(0, 5), ball],
  win,
  line: 0.8,
})

/** The drills in order. */
export const PRACTICE_DRILLS: readonly Drill[] = [
  createDrill('aim', [0.72, 0.5], [0.88, 0.5]),
  createDrill('power', [0.22, 0.5], [0.36, 0.5]),
  createDrill('angle', [0.84, 0.13], [1.02, 0.2]),
  {
    ...createDrill(
      'defend',
      [0.22, 0.42],
      [0.3, 0.5],
      [
        [0.46, 0.4],
        [0.46, 0.6],
      ],
      'clear',
    ),
    shown: [0.56, 0.9],
  },
]

export const drillState = ({ bodies }: Drill): FootballState => ({ ...newFootballState('a'), bodies: [...bodies] })

export const drillWon = ({ win, line }: Drill, after: readonly Spot[], goal: FootballSide | null): boolean =>
  win === 'score' ? goal === 'a' : after[BALL]![0] > line

type DrillHint = 'short' | 'wide' | 'again'

/** The reason why a shot has failed. */
export function drillHint({ win }: Drill, before: readonly Spot[], after: readonly Spot[]): DrillHint {
  const [fromX, fromY] = before[BALL]!
  const [x, y] = after[BALL]!
  if (Math.hypot(x - fromX, y - fromY) < 0.12 || (win === 'score' && x < 1)) return 'short'
  return win === 'score' && (y < 0.3 || y > 0.7) ? 'wide' : 'again'
}

/** The same for a known shot. If it missed the ball or already had full power, the hint isn't to pull harder. */
export function shotHint(currentDrill: Drill, before: readonly Spot[], after: readonly Spot[], { disc, ix, iy }: Shot): DrillHint {
  const hint = drillHint(currentDrill, before, after)
  if (hint !== 'short') return hint
  const { x, y } = impulseToVector(ix, iy)
  const speed = Math.hypot(x, y)
  const toBall = { x: before[BALL]![0] - before[disc]![0], y: before[BALL]![1] - before[disc]![1] }
  const meets = toBall.x * x + toBall.y * y > 0 && Math.abs(toBall.x * y - toBall.y * x) < speed * (DISC_RADIUS + BALL_RADIUS)
  return meets && speed < shotStrength(0.97) ? 'short' : 'wide'
}

/** The target for the ball. */
export const coachTarget = ({ win, line }: Drill, [, y]: Spot): Point => (win === 'score' ? { x: FIELD.x1, y: 0.5 } : { x: line + 0.18, y })

/** The pull that the coach shows, relative to the disc. It points away from the spot behind the ball that the disc should hit. */
export function coachPull(currentDrill: Drill, [discX, discY]: Spot, ball: Spot): Point {
  if (currentDrill.shown) {
    const [angle, pull] = currentDrill.shown
    return { x: -Math.cos(angle) * pull * MAX_DRAG, y: -Math.sin(angle) * pull * MAX_DRAG }
  }
  const target = coachTarget(currentDrill, ball)
  const behind = withLength({ x: ball[0] - target.x, y: ball[1] - target.y }, 0.9 * (DISC_RADIUS + BALL_RADIUS))
  const away = { x: discX - ball[0] - behind.x, y: discY - ball[1] - behind.y }
  return withLength(away, MAX_DRAG * (currentDrill.id === 'power' ? 1 : 0.62))
}

function withLength({ x, y }: Point, length: number): Point {
  const share = length / (Math.hypot(x, y) || 1)
  return { x: x * share, y: y * share }
}
