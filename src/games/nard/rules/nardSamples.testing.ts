/*
 * Supplies boards for tests, either built by hand from a few points or collected from random
 * games. The random games run through the match functions, and a position is recorded when its
 * roll is about to be played.
 */
import { mulberry32 } from '#/lib/mulberry32'
import { NARD_CHECKERS, type NardBoard, type NardPair, type NardSide } from './nardBoard'
import { type NardState, nardCommit, nardNextGame, nardOpening, nardRoll, newNardMatch } from './nardMatch'
import { nardSequences } from './nardMoves'

/** A board for tests. `stands`: the checkers by point, positive for side 0. All others are off. */
export function nardBoardOf(stands: Record<number, number>, bar: NardPair = [0, 0]): NardBoard {
  const pts = Array.from({ length: 24 }, (_, point) => stands[point] ?? 0)
  // `sign` picks out one side's checkers. With two on points and one on the bar, NARD_CHECKERS - 3
  // are off.
  const left = (sign: number, waiting: number) => pts.reduce((rest, count) => rest - Math.max(0, count * sign), NARD_CHECKERS - waiting)
  return { pts, bar, off: [left(1, bar[0]), left(-1, bar[1])] }
}

/** Positions with a roll, taken from games with random moves. */
export function nardPositions(count: number, seed = 1): { board: NardBoard; side: NardSide; dice: number[] }[] {
  // Dice and choice of play draw from this one generator, so an additional draw changes all later
  // positions.
  const random = mulberry32(seed)
  const die = () => 1 + Math.floor(random() * 6)
  const positions = []
  let state: NardState = newNardMatch(1e9)
  while (positions.length < count) {
    if (state.phase === 'opening') state = nardOpening(state, die(), die()).state
    else if (state.phase === 'gameover') state = nardNextGame(state)
    else if (state.phase === 'roll') state = nardRoll(state, die(), die()).state
    else {
      const { board, turn: side, dice } = state
      positions.push({ board, side, dice })
      const plays = nardSequences(board, side, dice)
      // There is at least one play to choose: if no die can be played, nardSequences returns a
      // single play without steps.
      state = nardCommit(state, plays[Math.floor(random() * plays.length)]!.steps).state
    }
  }
  return positions
}
