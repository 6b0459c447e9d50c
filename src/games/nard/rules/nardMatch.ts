import { NARD_CHECKERS, type NardBoard, type NardPair, type NardSide, nardCount, nardStartBoard, otherNardSide } from './nardBoard'
import { applyNardStep, expandDice, type NardStep, nardMoveRule, nardNextSteps, removeDie, sameNardStep } from './nardMoves'

/** The value of a game before the cube: 1 single, 2 gammon, 3 backgammon. */
type NardKind = 1 | 2 | 3

export interface NardGameResult {
  winner: NardSide
  points: number
  kind: NardKind
  /** The loser refused a double. */
  dropped: boolean
  /** The loser left the match. */
  resigned: boolean
}

export interface NardState {
  board: NardBoard
  /** The side to act. */
  turn: NardSide
  /** `gameover`: the match goes on with the next game. `over`: the match has ended. */
  phase: 'opening' | 'roll' | 'move' | 'cube' | 'gameover' | 'over'
  /** Empty, or the two values rolled, also for a double. */
  dice: number[]
  /** Owner -1: in the middle, available to both sides. */
  cube: { value: number; owner: NardSide | -1 }
  /** The side whose offer of a double is still open. */
  offer: NardSide | null
  match: {
    target: number
    score: NardPair
    /** This is the Crawford game: the first one after a side needs only one more point. It is played without the cube. */
    crawford: boolean
    postCrawford: boolean
    /** Starts at 1. */
    game: number
  }
  /** The result of the latest game. */
  last: NardGameResult | null
}

export type NardEvent =
  /** `dice`: side 0's and side 1's. `turn`: null after a tie. */
  | { t: 'opening'; dice: NardPair; turn: NardSide | null }
  | { t: 'roll'; side: NardSide; dice: NardPair }
  /** No move is possible, so the turn passes. */
  | { t: 'blocked'; side: NardSide }
  | { t: 'step'; side: NardSide; step: NardStep }
  /** `value`: the cube's, if the double is accepted. */
  | { t: 'double'; side: NardSide; value: number }
  | { t: 'take'; side: NardSide; value: number }
  | { t: 'drop'; side: NardSide }
  | { t: 'game'; result: NardGameResult; score: NardPair }
  | { t: 'match'; winner: NardSide }

export interface NardResult {
  state: NardState
  events: NardEvent[]
}

type NardErrorCode =
  'not_opening' | 'not_roll' | 'not_move' | 'incomplete' | 'illegal_step' | 'cannot_double' | 'no_offer' | 'over' | 'not_gameover'

/** An action that the rules don't allow at this moment. */
export class NardError extends Error {
  override name = 'NardError'
  constructor(readonly code: NardErrorCode) {
    super(code)
  }
}

function assertAllowed(allowed: boolean, code: NardErrorCode): asserts allowed {
  if (!allowed) throw new NardError(code)
}

const freshGame = () => ({
  board: nardStartBoard(),
  phase: 'opening' as const,
  dice: [],
  cube: { value: 1, owner: -1 as const },
  offer: null,
})

export const newNardMatch = (target: number): NardState => ({
  ...freshGame(),
  turn: 0,
  match: { target, score: [0, 0], crawford: false, postCrawford: false, game: 1 },
  last: null,
})

export function nardNextGame(state: NardState): NardState {
  assertAllowed(state.phase === 'gameover', 'not_gameover')
  return { ...state, ...freshGame(), match: { ...state.match, game: state.match.game + 1 } }
}

/** Each side rolls one die. The higher one starts and plays both; after a tie both sides roll again. */
export function nardOpening(state: NardState, die0: number, die1: number): NardResult {
  assertAllowed(state.phase === 'opening', 'not_opening')
  const dice: NardPair = [die0, die1]
  if (die0 === die1) return { state, events: [{ t: 'opening', dice, turn: null }] }
  const turn = die0 > die1 ? 0 : 1
  return { state: { ...state, turn, dice, phase: 'move' }, events: [{ t: 'opening', dice, turn }] }
}

const passTurn = (state: NardState): NardState => ({ ...state, turn: otherNardSide(state.turn), dice: [], phase: 'roll' })

export function nardRoll(state: NardState, die0: number, die1: number): NardResult {
  assertAllowed(state.phase === 'roll', 'not_roll')
  const { board, turn: side } = state
  const dice: NardPair = [die0, die1]
  const events: NardEvent[] = [{ t: 'roll', side, dice }]
  if (nardMoveRule(board, side, dice).total > 0) return { state: { ...state, dice, phase: 'move' }, events }
  return { state: passTurn(state), events: [...events, { t: 'blocked', side }] }
}

/** Plays a complete move. Whether a step hits is read from the board, not taken from the caller. */
export function nardCommit(state: NardState, steps: readonly Omit<NardStep, 'hit'>[]): NardResult {
  assertAllowed(state.phase === 'move', 'not_move')
  const { turn: side, dice, cube } = state
  const rule = nardMoveRule(state.board, side, dice)
  assertAllowed(steps.length === rule.total, 'incomplete')

  const events: NardEvent[] = []
  let board = state.board
  let left = expandDice(dice)
  steps.forEach((wanted, played) => {
    const step = nardNextSteps(board, side, left, played, rule).find((legal) => sameNardStep(legal, wanted))
    assertAllowed(step !== undefined, 'illegal_step')
    board = applyNardStep(board, side, step)
    left = removeDie(left, step.die)
    events.push({ t: 'step', side, step })
  })

  const moved = { ...state, board }
  if (board.off[side] < NARD_CHECKERS) return { state: passTurn(moved), events }
  const kind = nardGameValue(board, side)
  const ended = scoreGame(moved, { winner: side, points: kind * cube.value, kind, dropped: false, resigned: false })
  return { ...ended, events: [...events, ...ended.events] }
}

export function nardGameValue(board: NardBoard, winner: NardSide): NardKind {
  const loser = otherNardSide(winner)
  if (board.off[loser] > 0) return 1
  const behind = [18, 19, 20, 21, 22, 23].some((i) => nardCount(board, loser, i) > 0)
  return behind || board.bar[loser] > 0 ? 3 : 2
}

function scoreGame(state: NardState, result: NardGameResult): NardResult {
  const { winner, points } = result
  const { target, crawford, postCrawford } = state.match
  const score = withPoints(state.match.score, winner, points)
  const events: NardEvent[] = [{ t: 'game', result, score }]
  const ended = { ...state, dice: [], last: result }
  if (score[winner] >= target) {
    return { state: { ...ended, phase: 'over', match: { ...state.match, score } }, events: [...events, { t: 'match', winner }] }
  }
  const match = {
    ...state.match,
    score,
    crawford: !crawford && !postCrawford && score[winner] === target - 1,
    postCrawford: crawford || postCrawford,
  }
  return { state: { ...ended, phase: 'gameover', match }, events }
}

const withPoints = ([score0, score1]: NardPair, winner: NardSide, points: number): NardPair =>
  winner === 0 ? [score0 + points, score1] : [score0, score1 + points]

export const cubeInPlay = ({ match }: NardState): boolean => match.target > 1 && !match.crawford

/** A side that would reach the target with the cube's current value may not double. */
export const canDouble = (state: NardState, side: NardSide): boolean =>
  state.phase === 'roll' &&
  state.turn === side &&
  cubeInPlay(state) &&
  (state.cube.owner === -1 || state.cube.owner === side) &&
  state.cube.value < 64 &&
  state.match.score[side] + state.cube.value < state.match.target

export function nardDouble(state: NardState, side: NardSide): NardResult {
  assertAllowed(canDouble(state, side), 'cannot_double')
  return { state: { ...state, phase: 'cube', offer: side }, events: [{ t: 'double', side, value: state.cube.value * 2 }] }
}

/** The doubler keeps the turn and rolls. */
export function nardTake(state: NardState, side: NardSide): NardResult {
  doublerOf(state, side)
  const value = state.cube.value * 2
  return { state: { ...state, cube: { value, owner: side }, offer: null, phase: 'roll' }, events: [{ t: 'take', side, value }] }
}

export function nardDrop(state: NardState, side: NardSide): NardResult {
  const winner = doublerOf(state, side)
  const result: NardGameResult = { winner, points: state.cube.value, kind: 1, dropped: true, resigned: false }
  const ended = scoreGame({ ...state, offer: null }, result)
  return { ...ended, events: [{ t: 'drop', side }, ...ended.events] }
}

/** The side whose offer `side` may accept or refuse. */
function doublerOf({ phase, offer }: NardState, side: NardSide): NardSide {
  assertAllowed(phase === 'cube' && offer !== null && offer !== side, 'no_offer')
  return offer
}

/** Resigns the match. The opponent gets all the points that it still needs. */
export function nardResign(state: NardState, side: NardSide): NardResult {
  assertAllowed(state.phase !== 'over', 'over')
  const winner = otherNardSide(side)
  const points = Math.max(1, state.match.target - state.match.score[winner])
  const score = withPoints(state.match.score, winner, points)
  const result: NardGameResult = { winner, points, kind: 1, dropped: false, resigned: true }
  return {
    state: { ...state, phase: 'over', offer: null, match: { ...state.match, score }, last: result },
    events: [
      { t: 'game', result, score },
      { t: 'match', winner },
    ],
  }
}
