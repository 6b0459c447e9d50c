import type { Point } from './pitch'
import { dampingOf, PHYSICS, stepWorld } from './stepWorld'
import { BALL, cloneWorld, type FootballBody, type FootballSide, type FootballWorld, goalSide, round6 } from './world'

const MAX_SHOT_STEPS = 1200
/** A greater change of speed, apart from friction, counts as a collision. */
const CONTACT_THRESHOLD = 0.25

/** Numbers per step in `frames`: x and y of eleven bodies. */
export const FRAME_SIZE = 22

export interface ShotContact {
  /** The frame that shows the collision. */
  f: number
  i: number
  /** The other body; −1 for a board or a net. */
  j: number
  /** The change of `i`'s velocity. */
  speed: number
  at: Point
}

export interface ShotResult {
  /** Final state at rest, with rounded positions. */
  world: FootballWorld
  /** All steps in sequence, with `FRAME_SIZE` numbers each, 1/120 s apart. Not rounded. */
  frames: Float64Array
  contacts: ShotContact[]
  goal: FootballSide | null
}

// Shared buffers, so that a step allocates nothing. This is safe because shots run one at a time.
const recorded = new Float64Array(MAX_SHOT_STEPS * FRAME_SIZE)
const velocities = new Float64Array(FRAME_SIZE)
const changes = new Float64Array(FRAME_SIZE / 2)

function rememberVelocities(bodies: FootballBody[]): void {
  for (let k = 0; k < bodies.length; k++) {
    const { v } = bodies[k]!
    velocities[2 * k] = v.x
    velocities[2 * k + 1] = v.y
  }
}

/** Measures the change of each velocity apart from friction. Returns true if there was a collision. */
function measureChanges(bodies: FootballBody[], damping: number): boolean {
  let hit = false
  for (let k = 0; k < bodies.length; k++) {
    const { v } = bodies[k]!
    const x = v.x - velocities[2 * k]! * damping
    const y = v.y - velocities[2 * k + 1]! * damping
    const change = Math.sqrt(x * x + y * y)
    changes[k] = change
    if (change > CONTACT_THRESHOLD) hit = true
  }
  return hit
}

/** The first other body nearby whose velocity has changed; −1 if there is none. */
const findPartner = (bodies: FootballBody[], index: number): number =>
  bodies.findIndex(({ at, r }, other) => {
    const body = bodies[index]!
    const dx = at.x - body.at.x
    const dy = at.y - body.at.y
    return other !== index && changes[other]! > CONTACT_THRESHOLD && Math.sqrt(dx * dx + dy * dy) < (body.r + r) * 1.15
  })

/** The collisions of one step. A collision of two bodies is listed once, under the lower index. */
function contactsOf(bodies: FootballBody[], f: number): ShotContact[] {
  return bodies.flatMap(({ at }, i) => {
    const speed = changes[i]!
    if (speed <= CONTACT_THRESHOLD) return []
    const j = findPartner(bodies, i)
    return j < 0 || j > i ? [{ f, i, j, speed, at: { ...at } }] : []
  })
}

function recordFrame(bodies: FootballBody[], step: number): void {
  for (let k = 0; k < bodies.length; k++) {
    const { at } = bodies[k]!
    recorded[step * FRAME_SIZE + 2 * k] = at.x
    recorded[step * FRAME_SIZE + 2 * k + 1] = at.y
  }
}

function areAllAtRest(bodies: FootballBody[]): boolean {
  for (const { v } of bodies) if (v.x !== 0 || v.y !== 0) return false
  return true
}

/** Simulates a shot until there is a goal, everything is at rest, or ten seconds have passed. Doesn't change the given world. */
export function simulateShot(from: FootballWorld, index: number, velocity: Point, physics = PHYSICS): ShotResult {
  const world = cloneWorld(from)
  const { bodies } = world
  const shooter = bodies[index]
  const contacts: ShotContact[] = []
  if (!shooter?.side) return { world, frames: new Float64Array(), contacts, goal: null }

  shooter.v = { x: velocity.x, y: velocity.y }
  const damping = dampingOf(physics)
  let goal: FootballSide | null = null
  let steps = 0
  do {
    rememberVelocities(bodies)
    stepWorld(world, physics)
    recordFrame(bodies, steps)
    if (measureChanges(bodies, damping)) contacts.push(...contactsOf(bodies, steps))
    goal = goalSide(bodies[BALL]!)
    steps++
  } while (!goal && steps < MAX_SHOT_STEPS && !areAllAtRest(bodies))

  for (const body of bodies) {
    body.at = { x: round6(body.at.x), y: round6(body.at.y) }
    body.v = { x: 0, y: 0 }
  }
  return { world, frames: recorded.slice(0, steps * FRAME_SIZE), contacts, goal }
}
