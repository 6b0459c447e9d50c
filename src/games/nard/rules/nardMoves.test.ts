/*
 * Checks the steps for one die, the rule for how many dice must be played, and the full search for
 * plays. Small hand-made boards pin single rules, with steps written as short strings such as
 * `24>21`. The full search is compared with a slower, plain one on 1500 positions from random
 * games. Both searches rely on nardMoveRule and nardMovesForDie, so a mistake there could pass the
 * comparison, and the hand-made boards have to catch it.
 */
import { describe, expect, test } from 'vitest'
import { type NardBoard, type NardSide, nardBoardKey, nardStartBoard, pipCount } from './nardBoard'
import {
  applyNardStep,
  expandDice,
  type NardPlay,
  nardMoveRule,
  nardMovesForDie,
  nardNextSteps,
  nardSequences,
  removeDie,
} from './nardMoves'
import { nardBoardOf, nardPositions } from './nardSamples.testing'

/**
 * Keeps the order of the steps, so each expectation also checks which step comes first; no steps
 * give an empty string.
 */
const ways = (steps: { from: number; to: number }[]) => steps.map(({ from, to }) => `${from}>${to}`).join(' ')

test('the start position', () => {
  expect(nardBoardKey(nardStartBoard())).toBe('-2,0,0,0,0,5,0,3,0,0,0,-5,5,0,0,0,-3,0,-5,0,0,0,0,2|0,0|0,0')
  expect([pipCount(nardStartBoard(), 0), pipCount(nardStartBoard(), 1)]).toEqual([167, 167])
})

describe('one die', () => {
  // Steps use board points for both sides. Entering with a 3, side 0 lands on 24 - 3 = 21 and side
  // 1 on 2, so side 1 moves towards higher points.
  test.each<[what: string, board: NardBoard, side: NardSide, die: number, steps: string]>([
    ['nothing can move while a checker on the bar can’t enter', nardBoardOf({ 21: -2, 10: 1 }, [1, 0]), 0, 3, ''],
    ['a checker on the bar has to enter first', nardBoardOf({ 21: -1, 10: 1 }, [1, 0]), 0, 3, '24>21'],
    ['side 1 enters at the other end', nardBoardOf({ 2: 1, 10: -1 }, [0, 1]), 1, 3, '24>2'],
    ['the rearmost checkers are listed first', nardBoardOf({ 20: 1, 12: 2, 9: -2, 7: 1 }), 0, 3, '20>17 7>4'],
    ['no checker is borne off before all are home', nardBoardOf({ 6: 1, 2: 1 }), 0, 3, '6>3'],
    ['a die that is too high bears off a checker from the rearmost point', nardBoardOf({ 0: 2, 1: 2, 2: 2 }), 0, 6, '2>-1'],
    ['a die that is too high bears off no other checker', nardBoardOf({ 1: 1, 3: 1 }), 0, 5, '3>-1'],
    ['an exact die bears off a checker, or moves another one', nardBoardOf({ 1: 1, 3: 1 }), 0, 2, '3>1 1>-1'],
    ['side 1 bears off at the other end', nardBoardOf({ 22: -1, 20: -1 }), 1, 2, '20>22 22>-1'],
  ])('%s', (_, board, side, die, steps) => expect(ways(nardMovesForDie(board, side, die))).toBe(steps))

  test('a hit sends the checker to the bar', () => {
    const board = nardBoardOf({ 10: 1, 7: -1 })
    const [step] = nardMovesForDie(board, 0, 3)
    expect(step).toEqual({ from: 10, to: 7, die: 3, hit: true })
    // The hit checker is listed on the bar here, otherwise nardBoardOf would count it as borne
    // off.
    expect(applyNardStep(board, 0, step!)).toEqual(nardBoardOf({ 7: 1 }, [0, 1]))
  })
})

describe('the dice that have to be played', () => {
  // In the second row, 14>8 and 14>9 are both open, but the other die would then lead to the
  // blocked point 3. Only one die can be played, so the 6 is forced. In the fourth row, 8>3 is
  // legal by itself but leaves no way to play the 6, so only 12>7 is offered.
  test.each<[what: string, board: NardBoard, dice: number[], total: number, forced: number | null, first: string]>([
    ['a double first brings in both checkers from the bar', nardBoardOf({ 10: 3 }, [2, 0]), [3, 3], 4, null, '24>21'],
    ['if either die can be played, but not both, it has to be the higher one', nardBoardOf({ 14: 1, 3: -2 }), [6, 5], 1, 6, '14>8'],
    ['if only the lower die can be played, it has to be', nardBoardOf({ 14: 1, 8: -2, 3: -2 }), [6, 5], 1, 5, '14>9'],
    ['a step that would waste the other die isn’t offered', nardBoardOf({ 12: 1, 8: 1, 6: -2, 2: -2 }), [6, 5], 2, null, '12>7'],
    ['nothing', nardBoardOf({ 14: 1, 8: -2, 9: -2 }), [6, 5], 0, null, ''],
  ])('%s', (_, board, dice, total, forced, first) => {
    const rule = nardMoveRule(board, 0, dice)
    expect(rule).toEqual({ total, forced })
    // nardMoveRule expands a double itself, but nardNextSteps takes the dice that are still left,
    // so they are expanded here.
    expect(ways(nardNextSteps(board, 0, expandDice(dice), 0, rule))).toBe(first)
  })
})

/** A simple reference search. It tries every legal step and keeps the first way to each position. */
function plainSequences(board: NardBoard, side: NardSide, dice: number[]): NardPlay[] {
  // Worked out once, for the whole roll: nardNextSteps subtracts `played` from this total.
  const rule = nardMoveRule(board, side, dice)
  let plays = [{ board, left: expandDice(dice), steps: [] as NardPlay['steps'] }]
  for (let played = 0; played < rule.total; played++) {
    const next = new Map<string, (typeof plays)[number]>()
    for (const play of plays) {
      for (const step of nardNextSteps(play.board, side, play.left, played, rule)) {
        const after = applyNardStep(play.board, side, step)
        const left = removeDie(play.left, step.die)
        // The dice left belong to the key. Bearing off the same checker with a 6 or a 5 gives the
        // same board, but leaves different dice to continue with.
        const key = `${nardBoardKey(after)}#${left}`
        if (!next.has(key)) next.set(key, { board: after, left, steps: [...play.steps, step] })
      }
    }
    // A Map keeps the order of insertion, so the plays stay in the order in which they were first
    // found.
    plays = [...next.values()]
  }
  return plays.map(({ board, steps }) => ({ board, steps }))
}

test('the fast search returns the same plays as the reference search, in the same order', () => {
  for (const { board, side, dice } of nardPositions(1500)) {
    const plays = nardSequences(board, side, dice)
    // The strings also differ if only the order does. `expect` runs just on a mismatch, to show
    // the position along with the plays.
    if (JSON.stringify(plays) !== JSON.stringify(plainSequences(board, side, dice))) {
      expect({ board, side, dice, plays }).toEqual({ board, side, dice, plays: plainSequences(board, side, dice) })
    }
  }
})
