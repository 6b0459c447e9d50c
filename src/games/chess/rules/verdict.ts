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

const heavy = ({ counts }: Board, color: number): number => counts[color | PAWN]! + counts[color | ROOK]! + counts[color | QUEEN]!
const minor = ({ counts }: Board, color: number): number => counts[color | KNIGHT]! + counts[color | BISHOP]!

/** Whether neither side can mate: only kings, a single minor piece, or bishops that are all on squares of the same colour. */
export function insufficientMaterial(board: Board): boolean {
  if (heavy(board, WHITE) + heavy(board, BLACK) > 0) return false
  if (minor(board, WHITE) + minor(board, BLACK) <= 1) return true
  return board.counts[WHITE | KNIGHT]! + board.counts[BLACK | KNIGHT]! === 0 && bishopsOnOneColor(board)
}

function bishopsOnOneColor({ sq }: Board): boolean {
  let colors = 0
  for (let square = 0; square < 120; square++) {
    if ((sq[square]! & 7) === BISHOP) colors |= 1 << ((fileOf(square) + rankOf(square)) & 1)
  }
  return colors !== 3
}

export const canMate = (board: Board, color: number): boolean => heavy(board, color) > 0 || minor(board, color) >= 2
