/*
 * Plays practice matches through the actions that a screen would call, and checks the state of the
 * table afterwards. The dice are given in advance where a test depends on them, and the timers are
 * fake, so the bot's pauses cost no real time. A test builds a game with `startGame`, acts, waits
 * until the bot's chain of actions has run out, and then compares. Two tests replace the board in
 * the table's state to reach a position directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../../dev/localStorage'
import { nardSequences } from '../rules/nardMoves'
import { nardBoardOf } from '../rules/nardSamples.testing'
import { writeNardFlag } from '../table/nardFlags'
import type { NardLevel } from './nardBot'
import { startNardPractice } from './nardPractice'

giveLocalStorage()
beforeEach(() => {
  vi.useFakeTimers()
  writeNardFlag('sound', false)
})
afterEach(() => void vi.useRealTimers())

/** A match with given dice first, and random ones after them. */
function startGame(level: NardLevel, target: number, ...dice: number[]) {
  // Dice are taken in the order in which the game asks for them. In an opening, the user's die
  // comes first and the bot's second.
  const game = startNardPractice(level, target, () => dice.shift() ?? 1 + Math.floor(Math.random() * 6))
  const now = () => game.table.getState()
  // A full turn of the bot takes about 650 + 820 + 4 × 430 + 380 = 3570 ms at most, so ten seconds
  // cover it. The async variant also lets the promises between the timers continue.
  const wait = () => vi.advanceTimersByTimeAsync(10_000)
  /** Makes the first legal move. */
  const move = () => {
    const { state, me } = now()
    for (const step of nardSequences(state.board, me, state.dice)[0]!.steps) game.act.step(step)
    game.act.commit()
  }
  return { ...game, now, wait, move }
}

test('a tied opening is rolled again, and if the bot wins it, it plays those dice', async () => {
  const { act, now, wait } = startGame('hard', 3, 3, 3, 2, 5)
  act.roll()
  // The table is still busy with the first throw, so this call must do nothing. Otherwise it would
  // use up the 2 and 5.
  act.roll()
  await wait()
  expect(now()).toMatchObject({ busy: false, dice: { side: 0 }, stats: { doubles: [1, 0] }, state: { phase: 'opening' } })
  act.roll()
  await wait()
  expect(now()).toMatchObject({ busy: false, dice: null, stats: { turns: [0, 1] }, state: { phase: 'roll', turn: 0 } })
  // One sample is from the decided opening and one from the bot's move. The tie adds none.
  expect(now().samples).toHaveLength(2)
})

test('a move can be undone step by step until it is committed', async () => {
  const { act, now, wait } = startGame('easy', 1, 6, 1)
  act.roll()
  await wait()
  const start = now().layout
  for (const step of nardSequences(now().state.board, 0, [6, 1])[0]!.steps) act.step(step)
  expect(now()).toMatchObject({ played: [{}, {}], dice: { left: [] } })
  act.undo()
  act.undo()
  // Two steps were played, so a third undo finds nothing to take back.
  act.undo()
  expect(now().layout).toEqual(start)
  expect(now().dice!.left.toSorted()).toEqual([1, 6])
})

test('if the user can’t move, a message says so and the turn passes', async () => {
  const { act, now, table, wait } = startGame('hard', 3, 6, 1, 6, 6)
  act.roll()
  await wait()
  // The user has a checker on the bar. A 6 would enter it at index 18, which the bot holds with
  // two checkers, so a double 6 can't be played.
  const board = nardBoardOf({ 18: -2, 20: -2, 5: 2 }, [1, 0])
  table.setState(({ state }) => ({ state: { ...state, board, phase: 'roll', turn: 0, dice: [] } }))
  act.roll()
  // This is after the 820 ms of the throw, but within the 1400 ms for which the message stays.
  await vi.advanceTimersByTimeAsync(900)
  expect(now()).toMatchObject({ say: 'nard.blocked', busy: true })
  await wait()
  expect(now().stats.turns[0]).toBe(1)
})

test('the bot accepts a double only if its chances are good enough', async () => {
  // With 0, both sides need 10 × 6 = 60 pips. With 5, the bot has five more checkers at 7 pips
  // each, so it needs 95 against the user's 60.
  const race = (ahead: number) => nardBoardOf({ 5: 10, 18: -10, 17: -ahead })
  for (const [ahead, taken] of [
    [0, true],
    [5, false],
  ] as const) {
    const { act, now, table, wait } = startGame('normal', 3)
    table.setState(({ state }) => ({ state: { ...state, board: race(ahead), phase: 'roll', turn: 0 } }))
    act.double()
    await wait()
    expect(now().state).toMatchObject(
      taken ? { phase: 'roll', turn: 0, cube: { value: 2, owner: 1 } } : { phase: 'gameover', last: { dropped: true, winner: 0 } },
    )
  }
})

test('a whole match ends with a winner, and another can begin', async () => {
  const { act, now, wait, move } = startGame('normal', 3)
  for (let acts = 0; now().state.phase !== 'over'; acts++) {
    // Turns a match that gets stuck into a failure instead of an endless loop.
    expect(acts).toBeLessThan(5000)
    const { phase, turn } = now().state
    if (phase === 'gameover') act.next()
    else if (phase === 'cube') act.take()
    else if (phase === 'move' && turn === 0) move()
    else act.roll()
    await wait()
  }
  expect(Math.max(...now().state.match.score)).toBeGreaterThanOrEqual(3)
  act.next()
  expect(now()).toMatchObject({ samples: [], played: [], state: { phase: 'opening', match: { target: 3, score: [0, 0] } } })
})

test('nothing changes at a table after the user has left it', async () => {
  const { act, now, leave, wait } = startGame('hard', 3, 2, 5)
  act.roll()
  leave()
  const left = now()
  await wait()
  // Compares the object itself, so even a write of equal values would be noticed.
  expect(now()).toBe(left)
})
