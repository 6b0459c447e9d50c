/*
 * Checks the drills against the real shot simulation and pins down the limits at which a drill is
 * won or a hint changes. Positions are in pitch units, with the ball at index `BALL` after the
 * discs.
 */
import { expect, test } from 'vitest'
import { quantizeShot } from '../rules/impulse'
import { BALL, type Spot } from '../rules/world'
import { MAX_DRAG } from '../stage/aim'
import { coachPull, drillHint, drillState, drillWon, PRACTICE_DRILLS } from './drills'
import { previewShot } from './previewShot'

const [aim, power, , defend] = PRACTICE_DRILLS as [
  (typeof PRACTICE_DRILLS)[0],
  (typeof PRACTICE_DRILLS)[0],
  unknown,
  (typeof PRACTICE_DRILLS)[0],
]
/**
 * The discs are those of `aim` even when `defend` is tested, which is fine because the checks read
 * only the ball from this list.
 */
const withBall = (ball: Spot): Spot[] => [...aim.bodies.slice(0, BALL), ball]

test.each(PRACTICE_DRILLS)('$id: the pull that the coach shows completes the drill', (drill) => {
  const { x, y } = coachPull(drill, drill.bodies[0]!, drill.bodies[BALL]!)
  // Turns the length back into a share of the longest drag. The shot then goes the opposite way to
  // the pull.
  const pull = Math.hypot(x, y) / MAX_DRAG
  const shot = previewShot(drill, drillState(drill), { disc: 0, ...quantizeShot({ x: -x, y: -y }, pull), pull })
  expect(shot).toMatchObject({ ok: true, verdict: 'release' })
})

test('a ball on the line doesn’t count as cleared', () => {
  expect(drillWon(defend, withBall([0.8, 0.5]), null)).toBe(false)
  expect(drillWon(defend, withBall([0.800001, 0.5]), null)).toBe(true)
  expect(drillWon(aim, withBall([1.6, 0.5]), 'b')).toBe(false)
})

test.each([
  { drill: aim, to: [0.95, 0.5], hint: 'short' },
  { drill: aim, to: [0.99, 0.9], hint: 'short' },
  { drill: aim, to: [1.4, 0.29], hint: 'wide' },
  { drill: aim, to: [1.4, 0.71], hint: 'wide' },
  { drill: aim, to: [1.4, 0.6], hint: 'again' },
  { drill: defend, to: [0.35, 0.5], hint: 'short' },
  { drill: defend, to: [0.7, 0.9], hint: 'again' },
] as const)('$drill.id, ball at $to: $hint', ({ drill, to, hint }) => {
  // From 0.88, a ball at 0.95 has moved 0.07, less than 0.12, so the hint is `short`.
  expect(drillHint(drill, drill.bodies, withBall(to))).toBe(hint)
})

test('after a weak pull the hint is to pull harder, after a wrong direction to aim better', () => {
  const verdictAt = (angle: number, pull: number) => {
    const shot = quantizeShot({ x: Math.cos(angle), y: Math.sin(angle) }, pull)
    return previewShot(power, drillState(power), { disc: 0, ...shot, pull }).verdict
  }
  expect(verdictAt(0, 0.3)).toBe('harder')
  expect(verdictAt(1, 0.3)).toBe('aim')
  // At full pull there is no more power to add, so only the direction can be corrected.
  expect(verdictAt(0.25, 1)).toBe('aim')
})
