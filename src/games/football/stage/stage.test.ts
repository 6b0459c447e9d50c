import { expect, test } from 'vitest'
import { simulateShot } from '../rules/simulateShot'
import { BALL, kickoffWorld } from '../rules/world'
import { aimOf, nearestDisc, pullBack } from './aim'
import { withAlpha } from './palette'
import { fitView, toPitch, toScreen } from './pitchView'
import { Playback, type Shown } from './playback'

test.each(['wide', 'a', 'b'] as const)('in the view %s, a point survives the conversion to the screen and back', (facing) => {
  const view = fitView(400, 800, facing, { top: 60, left: 12 })
  const { x, y } = toScreen(view, 0.3, 0.8)
  const back = toPitch(view, x, y)
  expect(back.x).toBeCloseTo(0.3, 9)
  expect(back.y).toBeCloseTo(0.8, 9)
})

test('the user’s own goal is at the bottom', () => {
  const view = fitView(400, 800)
  expect(view.s).toBeCloseTo(400 / 1.12, 9)
  const bottom = 400 + 0.8 * view.s
  for (const [facing, goal] of [
    ['a', 0],
    ['b', 1.6],
  ] as const) {
    const at = toScreen({ ...view, view: facing }, goal, 0.5)
    expect(at.x).toBeCloseTo(200, 9)
    expect(at.y).toBeCloseTo(bottom, 9)
  }
})

const bodies = kickoffWorld().bodies.map(({ at }) => at)
const keeper = bodies[0]!

test.each([
  ['the player’s own disc, even slightly next to it', 'a', 0.07, 0],
  ['nothing if it is slightly farther away', 'a', 0.072, null],
  ['no disc of the opponent', 'b', 0, null],
] as const)('a touch selects %s', (_, side, beside, disc) => {
  expect(nearestDisc(bodies, side, { x: keeper.x - beside, y: keeper.y })).toBe(disc)
})

test('a pull has a maximum length, and shoots the disc in the opposite direction', () => {
  const drag = pullBack(7, { x: 0.8, y: 0.5 }, { x: 1.4, y: 0.5 })
  expect(drag.to.x).toBeCloseTo(1.1, 9)
  expect(aimOf(drag, { x: 0.8, y: 0.5 })).toEqual({ disc: 2, ix: -26_000, iy: 0, pull: 1 })
  for (const length of [0, 0.0102]) expect(aimOf(pullBack(0, keeper, { x: keeper.x + length, y: keeper.y }), keeper)).toBeNull()
})

test.each([60, 144, 10])('drawn %i times per second, a shot shows all frames and reports every collision once', async (paints) => {
  const shot = simulateShot(kickoffWorld(), 3, { x: 2.6, y: 0.9 })
  const shown: Shown = { at: bodies.map((at) => ({ ...at })), ballRoll: 0 }
  const hits: number[] = []
  const marks: number[] = []
  const mark = (f: number) => ({ f, fn: () => marks.push(f) })
  const playback = new Playback(shot.frames, shot.contacts, [mark(0), mark(40)], ({ f }) => hits.push(f))
  let owed = 0
  while (!playback.over) {
    owed += 120 / paints
    const count = Math.min(8, Math.floor(owed))
    owed = Math.min(1, owed - count)
    playback.advance(shown, count, owed)
  }
  playback.end()
  await playback.ended
  expect(hits).toEqual(shot.contacts.map(({ f }) => f))
  expect(hits.length).toBeGreaterThan(1)
  expect(marks).toEqual([0, 40])
  const { at } = shot.world.bodies[BALL]!
  expect(shown.at[BALL]!.x).toBeCloseTo(at.x, 5)
  expect(shown.ballRoll).toBeGreaterThan(Math.hypot(at.x - 0.8, at.y - 0.5) - 1e-6)
})

test.each([
  ['#abc', 0.2, 'rgba(170,187,204,0.2)'],
  [' #2c72f6 ', 1, 'rgba(44,114,246,1)'],
  ['red', 0.5, 'color-mix(in srgb, red 50%, transparent)'],
  ['red', 1, 'red'],
])('%s with opacity %f is %s', (color, alpha, seen) => {
  expect(withAlpha(color, alpha)).toBe(seen)
})
