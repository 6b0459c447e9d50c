import { FIELD, inGoalMouth, NET_DEPTH } from './pitch'
import type { FootballBody, FootballWorld } from './world'

export const PHYSICS = {
  /** Below this speed, a body stops. */
  sleep: 0.012,
  /** The fraction of its speed that a body loses per second. */
  friction: 1.9,
  /** The fraction of the perpendicular speed that is left after hitting a board. */
  wallBounce: 0.72,
  restitution: 0.92,
  /** The highest speed of a shot. */
  maxImpulse: 2.6,
}
type Physics = typeof PHYSICS

export const STEP_SECONDS = 1 / 120

/** The factor by which friction reduces a velocity in one step. */
export const dampingOf = (physics: Physics): number => 1 - physics.friction * STEP_SECONDS

/*
 * Both players' phones and the server must calculate exactly the same bits. So only + − × ÷, square root and comparisons are allowed here.
 * The order of every expression and loop matters: never simplify a formula.
 */

function moveBody({ at, v }: FootballBody, damping: number, sleep: number): void {
  at.x += v.x * STEP_SECONDS
  at.y += v.y * STEP_SECONDS
  v.x *= damping
  v.y *= damping
  if (Math.sqrt(v.x * v.x + v.y * v.y) < sleep) {
    v.x = 0
    v.y = 0
  }
}

function keepInField({ at, v, r, side }: FootballBody, bounce: number): void {
  const free = side === null && inGoalMouth(at.y)

  if (at.y - r < FIELD.y0) {
    at.y = FIELD.y0 + r
    v.y = Math.abs(v.y) * bounce
  } else if (at.y + r > FIELD.y1) {
    at.y = FIELD.y1 - r
    v.y = -Math.abs(v.y) * bounce
  }

  const left = free ? FIELD.x0 - NET_DEPTH : FIELD.x0
  const right = free ? FIELD.x1 + NET_DEPTH : FIELD.x1
  const beyondLeft = at.x - r < left
  if (!beyondLeft && !(at.x + r > right)) return
  at.x = beyondLeft ? left + r : right - r
  if (free) {
    v.x = 0
    v.y = 0
  } else v.x = beyondLeft ? Math.abs(v.x) * bounce : -Math.abs(v.x) * bounce
}

function collideBodies(one: FootballBody, other: FootballBody, restitution: number): void {
  const dx = other.at.x - one.at.x
  const dy = other.at.y - one.at.y
  const reach = one.r + other.r
  const squared = dx * dx + dy * dy
  // Most pairs are far apart, so they are skipped before the square root.
  if (squared > reach * reach * 1.001) return
  const distance = Math.sqrt(squared)
  if (distance >= reach || distance === 0) return

  const nx = dx / distance
  const ny = dy / distance
  const push = (reach - distance) / (one.m + other.m)
  one.at.x -= nx * push * other.m
  one.at.y -= ny * push * other.m
  other.at.x += nx * push * one.m
  other.at.y += ny * push * one.m

  const closing = (other.v.x - one.v.x) * nx + (other.v.y - one.v.y) * ny
  if (closing > 0) return
  const impulse = (-(1 + restitution) * closing) / (1 / one.m + 1 / other.m)
  one.v.x -= (impulse * nx) / one.m
  one.v.y -= (impulse * ny) / one.m
  other.v.x += (impulse * nx) / other.m
  other.v.y += (impulse * ny) / other.m
}

/** Advances the world by one step, in place. */
export function stepWorld({ bodies }: FootballWorld, physics: Physics): void {
  const damping = dampingOf(physics)
  for (const body of bodies) moveBody(body, damping, physics.sleep)
  for (const body of bodies) keepInField(body, physics.wallBounce)
  for (let i = 0; i < bodies.length; i++)
    for (let j = i + 1; j < bodies.length; j++) collideBodies(bodies[i]!, bodies[j]!, physics.restitution)
}
