import type { Board } from './board'
import { BISHOP, BLACK, KNIGHT, PAWN, QUEEN, ROOK, WHITE } from './pieces'
import { fileOf, rankOf } from './squares'

type GameResult = '1-0' | '0-1' | '1/2-1/2'

export type VerdictReason = 'checkmate' | 'stalemate' | 'material' | 'fifty' | 'repetition'

export type Verdict = { over: false; check: boolean } | { over: true; check: boolean; result: GameResult; reason: VerdictReason }

export function judge(board: Board): Verdict {
  const check = board.inCheck()
  const drawn = (reason: VerdictReason): Verdict => ({ over: true, check, result: '1/2-1/2', reason })
  if (!board.hasLegal()) {
    return check ? { over: true, check, result: board.turn === WHITE ? '0-1' : '1-0', reason: 'checkmate' } : drawn('stalemate')
  }
  if (board.insufficient()) return drawn('material')
  if (board.half >= 100) return drawn('fifty')
  if (board.repetitions() >= 3) return drawn('repetition')
  return { over: false, check }
}

const heavy = ({ counts }: Board, colour: number): number => counts[colour | PAWN]! + counts[colour | ROOK]! + counts[colour | QUEEN]!
const minor = ({ counts }: Board, colour: number): number => counts[colour | KNIGHT]! + counts[colour | BISHOP]!

/** Whether neither side can mate: only kings, a single minor piece, or bishops that are all on squares of the same colour. */
export function insufficientMaterial(board: Board): boolean {
  if (heavy(board, WHITE) + heavy(board, BLACK) > 0) return false
  if (minor(board, WHITE) + minor(board, BLACK) <= 1) return true
  return board.counts[WHITE | KNIGHT]! + board.counts[BLACK | KNIGHT]! === 0 && bishopsOnOneColour(board)
}

function bishopsOnOneColour({ sq }: Board): boolean {
  let colours = 0
  for (let square = 0; square < 120; square++) {
    if ((sq[square]! & 7) === BISHOP) colours |= 1 << ((fileOf(square) + rankOf(square)) & 1)
  }
  return colours !== 3
}

export const canMate = (board: Board, colour: number): boolean => heavy(board, colour) > 0 || minor(board, colour) >= 2
