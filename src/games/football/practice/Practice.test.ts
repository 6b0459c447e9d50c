/*
 * Runs the practice from the first drill to the final whistle on a fake clock and checks the store
 * after each step. The stage draws nothing: a shot stays in flight until `endPlayback` is called,
 * so a test can skip a drill in the middle of one. The football store is reset before each test
 * because reaching the match sets flags in it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setSoundEnabled } from '#/core/sound/engine'
import { useFootballStore } from '../footballStore'
import { quantizeShot } from '../rules/impulse'
import { PRACTICE_DRILLS } from './drills'
import { canShoot, Practice } from './Practice'

let endPlayback = () => {}
const stage = {
  play: vi.fn(
    () =>
      new Promise<void>((resolve) => {
        endPlayback = resolve
      }),
  ),
  still: vi.fn(),
  flash: vi.fn(),
}
let practice: Practice
let close: () => void
const view = () => practice.store.getState()

beforeEach(() => {
  vi.useFakeTimers()
  setSoundEnabled(false)
  stage.play.mockClear()
  useFootballStore.setState(useFootballStore.getInitialState(), true)
  practice = new Practice(
    () => stage,
    () => 0.5,
  )
  close = practice.start()
})
afterEach(() => {
  // Must run before the real timers return, because the handles it clears belong to the fake
  // clock.
  close()
  vi.useRealTimers()
})

/** Shoots the first disc and waits for the end of the playback. */
async function flick(x: number, y: number, pull: number): Promise<void> {
  const { ix, iy } = quantizeShot({ x, y }, pull)
  const played = practice.shootDisc(0, ix, iy)
  // `shootDisc` reaches `stage.play` without awaiting anything, so the resolver is already set
  // here. After a refused shot, this resolves an old promise again, which does nothing.
  endPlayback()
  await played
}

test('a goal leads to the next drill, but not if the user has already skipped to it', async () => {
  await flick(1, 0, 0.7)
  expect(view()).toMatchObject({ step: 0, praise: 'football.practice.aim.done', state: { bodies: PRACTICE_DRILLS[0]!.bodies } })
  expect(canShoot(view())).toBe(false)
  practice.skipDrill()
  expect(view()).toMatchObject({ step: 1, praise: null })
  // The callback set for 1400 ms after the goal comes due here, but the skip began a new round, so
  // it is dropped.
  vi.advanceTimersByTime(5000)
  expect(view().step).toBe(1)

  await flick(1, 0, 1)
  vi.advanceTimersByTime(1400)
  expect(view()).toMatchObject({ step: 2, line: { head: 'football.practice.angle.head' } })
})

test('after a miss the drill is explained and reset, and after the second one the coach shows the pull again', async () => {
  practice.markTried()
  await flick(1, 0, 0.2)
  expect(view()).toMatchObject({ tried: true, line: { sub: 'football.practice.miss.short' } })
  // Refused, because the turn stays with `b` until the drill resets 900 ms after the miss.
  await flick(1, 0, 0.2)
  expect(stage.play).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(900)
  await flick(0, 1, 0.2)
  expect(view()).toMatchObject({ tried: false, step: 0 })
  vi.advanceTimersByTime(900)
  expect(view().state.bodies).toEqual(PRACTICE_DRILLS[0]!.bodies)
})

test('a shot doesn’t count if the user skips the drill while it plays', async () => {
  const { ix, iy } = quantizeShot({ x: 1, y: 0 }, 0.7)
  const played = practice.shootDisc(0, ix, iy)
  practice.skipDrill()
  endPlayback()
  await played
  expect(view()).toMatchObject({ step: 1, praise: null, busy: false })
})

test('in the match, the built-in opponent shoots back, and the final whistle interrupts any shot', async () => {
  // The fourth skip finds no drill at index 4 and starts the match instead.
  for (const _ of PRACTICE_DRILLS) practice.skipDrill()
  expect(view()).toMatchObject({ step: 'match', seconds: 60 })
  expect(useFootballStore.getState()).toMatchObject({ practiceDone: true, practiceOffered: true, hintSeen: true })

  await flick(1, 0, 0.1)
  expect(view().state.turn).toBe('b')
  await vi.advanceTimersByTimeAsync(750)
  expect(stage.play).toHaveBeenCalledTimes(2)
  endPlayback()
  await vi.advanceTimersByTimeAsync(0)
  expect(view().busy).toBe(false)

  await vi.advanceTimersByTimeAsync(60_000)
  endPlayback()
  // No tick follows the one that reaches zero, so another minute leaves the clock at 0.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(view()).toMatchObject({ step: 'done', seconds: 0 })
})
