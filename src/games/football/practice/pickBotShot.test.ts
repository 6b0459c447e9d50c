/*
 * Checks which disc the bot picks and how it aims, with fixed numbers instead of chance.
 * `pickBotShot` draws for the disc, then the angle, then the power, and here each draw gives the
 * same value. So 0, 0.5 and 0.9999 test the lower end, the middle and the upper end of these
 * ranges.
 */
import { expect, test } from 'vitest'
import { kickoffWorld, type Spot, worldPositions } from '../rules/world'
import { BOT_LEVELS, pickBotShot } from './pickBotShot'

const kickoff = worldPositions(kickoffWorld())
const always = (value: number) => () => value
const angleOf = ({ ix, iy }: { ix: number; iy: number }) => Math.atan2(iy, ix)

/** Disc 3 of each side is straight behind the ball. */
const bodies = kickoff.map((spot, k): Spot => (k === 3 ? [0.6, 0.5] : k === 8 ? [1, 0.5] : spot))

test.each(['a', 'b'] as const)('side %s shoots at the other goal, with the disc behind the ball', (side) => {
  const straight = pickBotShot(bodies, side, 'sharp', always(0.5))!
  expect(straight.disc).toBe(3)
  expect(Math.cos(angleOf(straight))).toBeCloseTo(side === 'a' ? 1 : -1)
})

test('disc, angle and power are random within the limits of the level', () => {
  const low = pickBotShot(bodies, 'a', 'easy', always(0))!
  const middle = pickBotShot(bodies, 'a', 'sharp', always(0.5))!
  const high = pickBotShot(bodies, 'a', 'sharp', always(0.9999))!
  expect(low.disc).toBe(3)
  // The straight way has angle 0, so the error alone is left: (0 − 0.5) × 2 × 0.3 = −0.3.
  expect(angleOf(low)).toBeCloseTo(-BOT_LEVELS.easy.spread, 3)
  expect(angleOf(middle)).toBeCloseTo(0, 3)
  expect(angleOf(high)).toBeCloseTo(BOT_LEVELS.sharp.spread, 2)
  expect(Math.hypot(low.ix, low.iy)).toBeLessThan(Math.hypot(high.ix, high.iy))
  expect(high.disc).toBe(3)
  // floor(0.9999 × 3) = 2 picks the third-best disc. `sharp` has one candidate, so the same draw
  // stays with disc 3.
  expect(pickBotShot(bodies, 'a', 'easy', always(0.9999))!.disc).not.toBe(3)
})

test('without a ball or a disc there is no shot', () => {
  expect(pickBotShot(bodies.slice(0, 10), 'a')).toBeNull()
  const [ball] = bodies.slice(10)
  // The ball keeps its index 10 in an otherwise empty array, so it is found but no disc can be
  // rated.
  expect(pickBotShot(Object.assign([], { 10: ball }), 'b')).toBeNull()
})
