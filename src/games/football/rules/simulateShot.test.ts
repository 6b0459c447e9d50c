/*
 * Checks the physics, from single steps up to whole matches. Tests of one collision or bounce call
 * `stepWorld` directly on a prepared world, while tests of goals, contacts and frames go through
 * `simulateShot`, which repeats that step on a copy. Some compare exact numbers, others check laws
 * such as energy that never grows. The exact ones depend on the order of the arithmetic, so even a
 * harmless-looking change to a formula can break them.
 */
import { describe, expect, test } from 'vitest'
import { fnv1a } from '#/lib/fnv1a'
import { mulberry32 } from '#/lib/mulberry32'
import { applyShotLocally, newFootballState } from './footballState'
import { quantizeShot } from './impulse'
import { contactKind, FIELD, NET_DEPTH, type Point } from './pitch'
import { FRAME_SIZE, simulateShot } from './simulateShot'
import { PHYSICS, stepWorld } from './stepWorld'
import { BALL, cloneWorld, discBodyIndex, type FootballWorld, goalSide, kickoffWorld, round6 } from './world'

/**
 * Friction 0 makes the damping factor 1, and a bounce of 1 keeps the full speed. `sleep` still
 * applies, so a very slow body would stop.
 */
const LOSSLESS = { ...PHYSICS, friction: 0, restitution: 1, wallBounce: 1 }

/** Places some bodies. The others are in a row beyond the goals, where nothing hits them. */
function pitchWith(spots: Record<number, [x: number, y: number]>): FootballWorld {
  const world = kickoffWorld()
  world.bodies.forEach((body, index) => {
    // 0.12 between neighbours is more than two disc radii (0.084), so the waiting bodies don't
    // touch each other.
    const [x, y] = spots[index] ?? [0.2 + index * 0.12, 0.9]
    body.at = { x, y }
  })
  return world
}
/**
 * Twice the kinetic energy, which is enough for comparisons. It is exactly 0 only when every body
 * is at rest.
 */
const energy = ({ bodies }: FootballWorld) => bodies.reduce((sum, { v, m }) => sum + m * (v.x * v.x + v.y * v.y), 0)
const speedOf = ({ x, y }: Point) => Math.hypot(x, y)

test('every phone calculates exactly the same match', () => {
  const random = mulberry32(1)
  let state = newFootballState('a', { a: 'attack', b: 'defense' })
  let digest = 0
  for (let n = 0; n < 150; n++) {
    const side = state.turn!
    const slot = Math.floor(random() * 5)
    const [x, y] = state.bodies[discBodyIndex(side, slot)]!
    const [ballX, ballY] = state.bodies[BALL]!
    // Aims at the ball with an error of up to 0.02 in y, so that the shots hit it at varying
    // angles.
    const { ix, iy } = quantizeShot({ x: ballX - x, y: ballY - y + random() * 0.04 - 0.02 }, 1)
    const { turn, state: next } = applyShotLocally(state, side, slot, ix, iy)
    // Each digest includes the one before, and `join` writes doubles with all the digits that tell
    // them apart. So a difference in the last bit of one position changes the final number.
    digest = fnv1a(digest + turn.frames.join() + JSON.stringify(turn.contacts))
    state = next
  }
  // Verified with an implementation in another language.
  expect([digest, state.score]).toEqual([324162697, { a: 6, b: 5 }])
})

test.each([
  ['disc', 5, 0.042, 0.04, 0.96],
  ['ball', BALL, 0.026, 0.52, 1.44],
])('a disc that hits a resting %s', (_, target, r, kept, given) => {
  // The two bodies just touch. A step moves before it collides, so a single step makes them
  // overlap and bounce.
  const world = pitchWith({ 0: [0.5, 0.5], [target]: [0.5 + 0.042 + r, 0.5] })
  world.bodies[0]!.v = { x: 1, y: 0 }
  stepWorld(world, { ...PHYSICS, friction: 0 })
  expect(world.bodies[0]!.v.x).toBeCloseTo(kept, 12)
  expect(world.bodies[target]!.v.x).toBeCloseTo(given, 12)
})

test('speed never increases, and no body leaves the pitch', () => {
  const random = mulberry32(11)
  for (let shot = 0; shot < 60; shot++) {
    const world = kickoffWorld()
    // Every body starts with a random speed, and the ball often ends in a goal.
    for (const { v } of world.bodies) Object.assign(v, { x: random() * 6 - 3, y: random() * 6 - 3 })
    let before = energy(world)
    // Ends because `sleep` sets slow velocities to exactly 0; damping alone would only bring them
    // closer to it.
    for (let steps = 0; energy(world) > 0; steps++) {
      stepWorld(world, PHYSICS)
      const after = energy(world)
      expect(after).toBeLessThanOrEqual(before * (1 + 1e-12))
      expect(steps).toBeLessThan(1200)
      before = after
    }
    // At rest, a body may be slightly over a line because of the last collision.
    for (const { at, r, side } of world.bodies) {
      // Only the ball has no side, and only it may enter the net.
      const depth = side ? 0 : NET_DEPTH
      expect(at.x - r).toBeGreaterThan(FIELD.x0 - depth - 0.01)
      expect(at.x + r).toBeLessThan(FIELD.x1 + depth + 0.01)
      expect(Math.abs(at.y - 0.5) + r).toBeLessThan(0.46 + 0.01)
    }
  }
})

test('without losses, collisions preserve energy and momentum', () => {
  const world = pitchWith({ 0: [0.4, 0.5], 1: [0.6, 0.51], 2: [0.8, 0.48], [BALL]: [0.7, 0.52] })
  world.bodies[0]!.v = { x: 2, y: 0.1 }
  const start = energy(world)
  for (let step = 0; step < 30; step++) stepWorld(world, LOSSLESS)
  // Proves that collisions took place; otherwise the sums below would hold trivially.
  expect(world.bodies.filter(({ v }) => speedOf(v) > 0).length).toBeGreaterThan(2)
  expect(energy(world)).toBeCloseTo(start, 10)
  // 3 × 2 = 6 from the one moving disc. This holds only while nothing hits a board, since a bounce
  // turns the momentum round.
  expect(world.bodies.reduce((sum, { v, m }) => sum + m * v.x, 0)).toBeCloseTo(6, 10)
  expect(world.bodies.reduce((sum, { v, m }) => sum + m * v.y, 0)).toBeCloseTo(0.3, 10)
})

describe('a shot', () => {
  test('that sends the ball into the goal stops at the line', () => {
    const world = pitchWith({ 0: [0.5, 0.5], [BALL]: [0.3, 0.5] })
    const before = cloneWorld(world)
    const shot = simulateShot(world, 0, { x: -2, y: 0 })
    expect(world).toEqual(before)
    expect(shot.goal).toBe('b')
    // The ball is the last of the eleven bodies, so its x is second from the end of a frame.
    // Negative positions count from the end: frame 0 is the last one (−2), frame −1 the one before
    // (−24).
    const ballX = (frame: number) => shot.frames.at(frame * FRAME_SIZE - 2)!
    // The whole ball must be over the line: its centre at 0.04 − 0.026 = 0.014 or less.
    expect(ballX(0)).toBeLessThanOrEqual(FIELD.x0 - 0.026)
    expect(ballX(-1)).toBeGreaterThan(FIELD.x0 - 0.026)
    expect(shot.contacts).toMatchObject([{ i: 0, j: BALL }])
    expect(energy(shot.world)).toBe(0)
    expect(shot.world.bodies[BALL]!.at.x).toBe(round6(ballX(0)))
  })

  test('in which the ball reaches the net within one step stops there and counts as a goal', () => {
    const world = pitchWith({ [BALL]: [0.065, 0.5] })
    // 12 / 120 = 0.1 in one step would take the ball to −0.035. The net stops it at 0.04 − 0.09 +
    // 0.026 = −0.024.
    world.bodies[BALL]!.v.x = -12
    const shot = simulateShot(world, 0, { x: 0, y: 0 })
    expect(shot.goal).toBe('b')
    expect(shot.world.bodies[BALL]!.at).toEqual({ x: -0.024, y: 0.5 })
    expect(shot.contacts).toMatchObject([{ f: 0, i: BALL, j: -1 }])
  })

  test('of a disc at the goal bounces off the goal line', () => {
    // The disc is level with the goal mouth, which is open to the ball only.
    const shot = simulateShot(pitchWith({ 0: [0.2, 0.5] }), 0, { x: -2, y: 0 })
    expect(shot.goal).toBeNull()
    expect(shot.contacts).toMatchObject([{ i: 0, j: -1 }])
    expect(shot.world.bodies[0]!.at.x).toBeGreaterThan(0.2)
  })

  test('whose ball leaves the goal mouth before it is fully in bounces back', () => {
    const world = pitchWith({ [BALL]: [0.05, 0.655] })
    // One step takes y to 0.665, just outside the mouth (0.66), while x is still 0.045. The goal
    // line then acts as a board: it reverses x and leaves y alone.
    world.bodies[BALL]!.v = { x: -0.6, y: 1.2 }
    stepWorld(world, { ...PHYSICS, friction: 0 })
    expect(world.bodies[BALL]).toMatchObject({ at: { x: FIELD.x0 + 0.026 }, v: { x: 0.6 * 0.72, y: 1.2 } })
  })

  test('that never comes to rest stops after ten seconds', () => {
    const shot = simulateShot(pitchWith({ 0: [0.5, 0.3] }), 0, { x: 1, y: 0 }, LOSSLESS)
    // 1200 steps of 1/120 s. The disc is still moving then, and `simulateShot` clears its velocity
    // at the end.
    expect(shot.frames).toHaveLength(1200 * FRAME_SIZE)
    expect(energy(shot.world)).toBe(0)
  })

  // Without a shooting disc no step runs. A disc with no speed still gets one, because the loop
  // checks for rest after the step.
  test.each([
    ['the ball', BALL, 0],
    ['nobody', 11, 0],
    ['no strength', 3, 1],
  ])('of %s changes nothing', (_, index, frames) => {
    const world = kickoffWorld('attack')
    const shot = simulateShot(world, index, { x: 0, y: 0 })
    expect(shot).toEqual({ world, frames: new Float64Array(shot.frames), contacts: [], goal: null })
    expect(shot.frames).toHaveLength(frames * FRAME_SIZE)
  })
})

// The limit is x = 0.014. The ends of the mouth differ because of doubles: 0.5 − 0.34 is just
// within 0.16, 0.66 − 0.5 just above.
test.each([
  [0.013, 0.5, 'b'],
  [0.015, 0.5, null],
  [0.01, 0.7, null],
  [0.01, 0.34, 'b'],
  [0.01, 0.66, null],
  [1.59, 0.5, 'a'],
])('a ball at %f, %f', (x, y, side) => expect(goalSide({ at: { x, y }, r: 0.026 })).toBe(side))

// At x = 0.05, the distance from the middle decides: 0.12 is a post, 0.3 is wide, 0.4 is a board.
// Away from the goal lines y doesn't matter.
test.each([
  [0.05, 0.62, 'post'],
  [0.05, 0.8, 'wide'],
  [0.05, 0.9, 'board'],
  [0.8, 0.5, 'board'],
])('a hit at %f, %f', (x, y, kind) => expect(contactKind({ x, y })).toBe(kind))

// `toEqual` tells 0 from −0, so the middle value must round to a plain 0.
test('positions are rounded half up, even below zero', () => {
  expect([0.0000005, -0.0000005, -0.0000015].map(round6)).toEqual([0.000001, 0, -0.000001])
})
