import { LUDO_HOME, LUDO_RING, LUDO_SAFE_SQUARES, LUDO_YARD, type LudoCell, ludoCell, ludoPath, ludoRingSquare } from './ludoGrid'
import { ludoRandom } from './ludoRandom'
import { isLudoOver, type LudoState, ludoSeatToMove } from './ludoState'

export type LudoEvent =
  | { t: 'roll'; seat: number; value: number }
  /** The third six in a row, which can't be used. */
  | { t: 'burn'; seat: number }
  | { t: 'move'; seat: number; pawn: number; from: number; to: number; path: LudoCell[] }
  /** `coins`: the server's reward for it. */
  | { t: 'capture'; seat: number; victim: number; pawn: number; at: LudoCell; coins?: number }
  | { t: 'home'; seat: number; pawn: number }
  | { t: 'finished'; seat: number; place: number }
  | { t: 'turn'; seat: number }
  | { t: 'over' }

export interface LudoResult {
  state: LudoState
  events: LudoEvent[]
}

/** Ring squares with at least two pawns of the same seat, and that seat. */
export function ludoBlocks({ seats, progress }: LudoState): Map<number, number> {
  const blocks = new Map<number, number>()
  for (const seat of seats) {
    const squares = progress[seat]!.map((at) => ludoRingSquare(seat, at))
    squares.forEach((square, pawn) => {
      if (square !== null && squares.indexOf(square) < pawn) blocks.set(square, seat)
    })
  }
  return blocks
}

/** The progress that a pawn would reach with the current roll, ignoring blocks. Null if it can't move that far. */
function targetOf({ cfg, dice }: LudoState, from: number): number | null {
  if (dice === null) return null
  if (from === LUDO_YARD) return cfg.exitOn.includes(dice) ? 0 : null
  return from + dice <= LUDO_HOME ? from + dice : null
}

/** Pawns of the current seat that can use the roll. */
export function movablePawns(state: LudoState): number[] {
  if (state.dice === null) return []
  const seat = ludoSeatToMove(state)
  const blocks = state.cfg.blocks ? ludoBlocks(state) : new Map<number, number>()
  const isFree = (progress: number) => {
    const square = ludoRingSquare(seat, progress)
    return square === null || (blocks.get(square) ?? seat) === seat
  }
  return state.progress[seat]!.flatMap((from, pawn) => {
    const to = targetOf(state, from)
    if (to === null) return []
    for (let progress = from + 1; progress <= to; progress++) if (!isFree(progress)) return []
    return [pawn]
  })
}

/** Whether only the pairs of rivals keep the current seat from using a roll. */
export function isLudoBlocked(state: LudoState, value: number): boolean {
  const rolled = { ...state, dice: value }
  const withoutBlocks = { ...rolled, cfg: { ...state.cfg, blocks: false } }
  return movablePawns(rolled).length === 0 && movablePawns(withoutBlocks).length > 0
}

/** Whether the current seat can't use a roll because no pawn is on its way. */
export const needsSix = (state: LudoState, value: number): boolean =>
  !state.cfg.exitOn.includes(value) && state.progress[ludoSeatToMove(state)]!.every((at) => at === LUDO_YARD || at === LUDO_HOME)

/** The cell that a pawn of the current seat would reach. Only valid for pawns that can move. */
export function ludoTarget(state: LudoState, pawn: number): LudoCell | null {
  const seat = ludoSeatToMove(state)
  const to = targetOf(state, state.progress[seat]![pawn]!)
  return to === null ? null : ludoCell(seat, to)
}

/** Gives the turn to the next seat that hasn't finished, or ends the game, and adds the matching event. */
export function nextLudoTurn(state: LudoState, events: LudoEvent[]): LudoState {
  if (isLudoOver(state)) {
    events.push({ t: 'over' })
    return state
  }
  const { seats, ranking } = state
  let turn = state.turn
  do turn = (turn + 1) % seats.length
  while (ranking.includes(seats[turn]!))
  events.push({ t: 'turn', seat: seats[turn]! })
  return { ...state, turn, dice: null, sixStreak: 0 }
}

/** Applies a rolled value. If no pawn can use it, the turn ends at once. */
export function applyLudoRoll(state: LudoState, value: number, rng = state.rng): LudoResult {
  const seat = ludoSeatToMove(state)
  const events: LudoEvent[] = [{ t: 'roll', seat, value }]
  const sixStreak = value === 6 ? state.sixStreak + 1 : 0
  if (state.cfg.tripleSixBurns && sixStreak === 3) {
    events.push({ t: 'burn', seat })
    return { state: nextLudoTurn({ ...state, rng, dice: null, sixStreak: 0 }, events), events }
  }
  const rolled = { ...state, rng, dice: value, sixStreak }
  if (movablePawns(rolled).length > 0) return { state: rolled, events }
  return { state: nextLudoTurn({ ...rolled, dice: null }, events), events }
}

/** Rolls the die with the game's own random generator. */
export function rollLudo(state: LudoState): LudoResult {
  const [fraction, next] = ludoRandom(state.rng)
  return applyLudoRoll(state, 1 + Math.floor(fraction * 6), next)
}

/** Moves a pawn of the current seat. If the pawn can't move, the state stays the same and there are no events. */
export function moveLudoPawn(state: LudoState, pawn: number): LudoResult {
  const { cfg, dice } = state
  if (dice === null || !movablePawns(state).includes(pawn)) return { state, events: [] }

  const seat = ludoSeatToMove(state)
  const from = state.progress[seat]![pawn]!
  const to = from === LUDO_YARD ? 0 : from + dice
  const progress = state.progress.map((pawns) => [...pawns])
  progress[seat]![pawn] = to
  const events: LudoEvent[] = [{ t: 'move', seat, pawn, from, to, path: ludoPath(seat, from, to) }]

  const captures = capturesAt(state, seat, ludoRingSquare(seat, to))
  for (const { victim, pawn: taken } of captures) progress[victim]![taken] = LUDO_YARD
  events.push(...captures)

  let ranking = state.ranking
  if (to === LUDO_HOME) {
    events.push({ t: 'home', seat, pawn })
    if (progress[seat]!.every((at) => at === LUDO_HOME)) {
      ranking = [...ranking, seat]
      events.push({ t: 'finished', seat, place: ranking.length })
    }
  }

  const moved = { ...state, progress, ranking, dice: null }
  const captured = captures.length > 0
  if (captured && cfg.captureBonus === 'free-move') {
    const again = { ...moved, dice }
    if (movablePawns(again).length > 0) return { state: again, events }
  }
  const rollsAgain = (captured && cfg.captureBonus === 'extra-roll') || (to === LUDO_HOME && cfg.homeBonus) || (dice === 6 && cfg.sixBonus)
  if (rollsAgain && !ranking.includes(seat)) return { state: moved, events }
  return { state: nextLudoTurn(moved, events), events }
}

function capturesAt({ seats, progress }: LudoState, seat: number, square: number | null) {
  if (square === null || LUDO_SAFE_SQUARES.includes(square)) return []
  return seats
    .filter((victim) => victim !== seat)
    .flatMap((victim) =>
      progress[victim]!.flatMap((at, pawn) =>
        ludoRingSquare(victim, at) === square ? [{ t: 'capture' as const, seat, victim, pawn, at: LUDO_RING[square]! }] : [],
      ),
    )
}
