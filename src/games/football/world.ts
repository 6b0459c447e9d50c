import { FORMATIONS, type Formation } from './formations'
import { FIELD, inGoalMouth, type Point } from './pitch'

export type FootballSide = 'a' | 'b'

export interface FootballBody {
  at: Point
  /** Pitch units a second. */
  v: Point
  r: number
  m: number
  /** None for the ball. */
  side: FootballSide | null
}

/** Eleven bodies in a fixed order: 0 to 4 side a's discs, 5 to 9 side b's, then the ball. */
export interface FootballWorld {
  bodies: FootballBody[]
}

export type Spot = readonly [x: number, y: number]

export const BALL = 10
export const DISC_RADIUS = 0.042
export const BALL_RADIUS = 0.026

/** To six decimals, halves upwards: the precision in which positions are kept and sent. */
export const round6 = (x: number): number => Math.floor(x * 1_000_000 + 0.5) / 1_000_000

/** Where a side's disc 0 to 4 stands among the bodies. */
export const discBodyIndex = (side: FootballSide, disc: number): number => (side === 'a' ? disc : 5 + disc)

const discAt = (side: FootballSide, x: number, y: number): FootballBody => ({ at: { x, y }, v: { x: 0, y: 0 }, r: DISC_RADIUS, m: 3, side })

export function kickoffWorld(a: Formation = 'classic', b: Formation = 'classic'): FootballWorld {
  return {
    bodies: [
      ...FORMATIONS[a].map(([x, y]) => discAt('a', x, y)),
      ...FORMATIONS[b].map(([x, y]) => discAt('b', round6(1.6 - x), y)),
      { at: { x: 0.8, y: 0.5 }, v: { x: 0, y: 0 }, r: BALL_RADIUS, m: 1, side: null },
    ],
  }
}

/** Everything at rest. A body without a spot stands where the classic kick-off puts it. */
export function worldFromPositions(spots: readonly Spot[]): FootballWorld {
  const world = kickoffWorld()
  world.bodies.forEach((body, index) => {
    const spot = spots[index]
    if (spot) body.at = { x: spot[0], y: spot[1] }
  })
  return world
}

export const worldPositions = ({ bodies }: FootballWorld): Spot[] => bodies.map(({ at }) => [at.x, at.y])

/** Written out field by field: bodies that were copied by spreading make a shot take twice as long. */
export const cloneWorld = ({ bodies }: FootballWorld): FootballWorld => ({
  bodies: bodies.map(({ at, v, r, m, side }) => ({ at: { x: at.x, y: at.y }, v: { x: v.x, y: v.y }, r, m, side })),
})

/** Who has scored, once the whole ball is past a goal line. */
export function goalSide({ at, r }: Pick<FootballBody, 'at' | 'r'>): FootballSide | null {
  if (!inGoalMouth(at.y)) return null
  if (at.x + r <= FIELD.x0) return 'b'
  return at.x - r >= FIELD.x1 ? 'a' : null
}
