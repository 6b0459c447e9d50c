import { FORMATIONS, type Formation } from './formations'
import { FIELD, inGoalMouth, type Point } from './pitch'

export type FootballSide = 'a' | 'b'

export interface FootballBody {
  at: Point
  /** In pitch units per second. */
  v: Point
  r: number
  m: number
  /** Null for the ball. */
  side: FootballSide | null
}

/** Eleven bodies in a fixed order: side a's discs (0 to 4), side b's (5 to 9), then the ball. */
export interface FootballWorld {
  bodies: FootballBody[]
}

export type Spot = readonly [x: number, y: number]

export const BALL = 10
export const DISC_RADIUS = 0.042
export const BALL_RADIUS = 0.026

/** Rounds to six decimals, half up. Positions are stored and sent with this precision. */
export const round6 = (x: number): number => Math.floor(x * 1_000_000 + 0.5) / 1_000_000

/** Converts the index of a side's disc (0 to 4) to its index among all bodies. */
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

/** A world at rest. Bodies without a given position are at their classic kick-off position. */
export function worldFromPositions(spots: readonly Spot[]): FootballWorld {
  const world = kickoffWorld()
  world.bodies.forEach((body, index) => {
    const spot = spots[index]
    if (spot) body.at = { x: spot[0], y: spot[1] }
  })
  return world
}

export const worldPositions = ({ bodies }: FootballWorld): Spot[] => bodies.map(({ at }) => [at.x, at.y])

/** Copies each field explicitly, because with objects copied by spreading, a shot takes twice as long. */
export const cloneWorld = ({ bodies }: FootballWorld): FootballWorld => ({
  bodies: bodies.map(({ at, v, r, m, side }) => ({ at: { x: at.x, y: at.y }, v: { x: v.x, y: v.y }, r, m, side })),
})

/** The side that has scored; null unless the whole ball is behind a goal line. */
export function goalSide({ at, r }: Pick<FootballBody, 'at' | 'r'>): FootballSide | null {
  if (!inGoalMouth(at.y)) return null
  if (at.x + r <= FIELD.x0) return 'b'
  return at.x - r >= FIELD.x1 ? 'a' : null
}
