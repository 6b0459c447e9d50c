/*
 * Checks the rules around a shot: how a pull becomes integers, and how a played shot changes
 * score, turn and positions. The turn tests build a state, pass it through `applyShotLocally`,
 * which runs the real physics, and look at the new state. Formation names are checked separately,
 * as they may be any value.
 */
import { describe, expect, test } from 'vitest'
import { applyShotLocally, type FootballState, newFootballState } from './footballState'
import { normalizeFormation } from './formations'
import { quantizeShot } from './impulse'
import { BALL, type Spot, worldPositions } from './world'

test.each([
  ['along x', 1, 0, 1, 26_000, 0],
  ['exactly at the limit', 3, 4, 1, 15_600, 20_800],
  ['rounded beyond the limit, so that x is shortened', 1, 1, 1, 18_384, 18_385],
  ['the same, backwards', -1, -1, 1, -18_384, -18_385],
  ['half a pull', 1, 0, 0.5, 8577, 0],
  ['more than a full pull', 0, 9, 1.5, 0, 26_000],
  ['no pull', 1, 0, 0, 0, 0],
  ['no direction', 0, 0, 1, 0, 0],
])('a shot as integers: %s', (_, x, y, pull, ix, iy) => expect(quantizeShot({ x, y }, pull)).toEqual({ ix, iy }))

/** The ball is in front of a goal, with one disc behind it. */
function beforeGoal(x: number, discX: number, index: number): FootballState {
  const state = newFootballState('a', { a: 'attack', b: 'defense' })
  // Moves every body to a row at y = 0.9, away from the line of the shot at y = 0.5.
  const bodies: Spot[] = state.bodies.map((_, body) => [0.3 + body * 0.1, 0.9])
  bodies[index] = [discX, 0.5]
  bodies[BALL] = [x, 0.5]
  return { ...state, bodies, misses: { a: 2, b: 3 }, timeouts: { a: 1, b: 1 } }
}

describe('a turn', () => {
  test('starts from kick-off positions, with side b mirrored', () => {
    const { bodies, ...state } = newFootballState('b', { a: 'attack', b: 'defense' })
    // Side b's discs, then the ball. Mirroring is 1.6 − x, so the keeper at 0.16 stands at 1.44.
    expect(bodies.slice(5).map(([x]) => x)).toEqual([1.44, 1.26, 1.26, 1.26, 0.98, 0.8])
    expect(state).toMatchObject({ engine: 1, turn: 'b', kickoff: 'b', phase: 'aiming', turns: 0 })
  })

  test('without a goal, the other side is next', () => {
    const state = { ...newFootballState('b'), misses: { a: 2, b: 3 } }
    // A deep copy, because a change to a nested score or miss count would also show in a shallow
    // one.
    const before = structuredClone(state)
    const played = applyShotLocally(state, 'b', 0, -9000, 4000)
    expect(state).toEqual(before)
    expect(played.state).toMatchObject({ turn: 'a', kickoff: 'b', turns: 1, score: { a: 0, b: 0 }, misses: { a: 2, b: 0 } })
    expect(played.state.bodies).toEqual(worldPositions(played.turn.world))
    expect(played.state.bodies).not.toEqual(state.bodies)
  })

  // `index` counts all bodies, while the shot names a disc within its side: body 5 is disc 0 of
  // side b.
  test.each([
    ['a goal by a', 1.4, 1.2, 'a', 0, 20_000, { a: 1, b: 0 }, 'b'],
    ['an own goal by a', 0.2, 0.4, 'a', 0, -20_000, { a: 0, b: 1 }, 'a'],
    ['a goal by b', 0.2, 0.4, 'b', 5, -20_000, { a: 0, b: 1 }, 'a'],
  ] as const)('%s: the side that has conceded kicks off', (_, ballX, discX, side, index, ix, score, next) => {
    const state = beforeGoal(ballX, discX, index)
    const played = applyShotLocally(state, side, 0, ix, 0)
    expect(played.state).toMatchObject({ score, turn: next, kickoff: next, turns: 1, timeouts: { a: 1, b: 1 } })
    // Both formations must survive the goal, or the discs would return to `classic` positions.
    expect(played.state.bodies).toEqual(newFootballState('a', { a: 'attack', b: 'defense' }).bodies)
  })
})

// `toString` exists on every object by inheritance, so a lookup that isn't limited to own keys
// would accept it.
test.each([
  ['attack', 'attack'],
  ['diamond', 'classic'],
  ['toString', 'classic'],
  [undefined, 'classic'],
])('formation %s', (value, formation) => expect(normalizeFormation(value)).toBe(formation))
