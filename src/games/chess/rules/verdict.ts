/*
 * Decides whether a position ends the game, and judges from the piece counts whether a mate is
 * still possible. The search for a legal move comes first, so a checkmate takes precedence over
 * the draws by material, move count and repetition. The counts are indexed by piece code,
 * including the colour bit.
 */
import type { Board } from './board'
import { BISHOP, BLACK, KNIGHT, PAWN, QUEEN, ROOK, WHITE } from './pieces'
import { fileOf, rankOf } from './squares'

type GameResult = '1-0' | '0-1' | '1/2-1/2'

export type VerdictReason = 'checkmate' | 'stalemate' | 'material' | 'fifty' | 'repetition'

export type Verdict = { over: false; check: boolean } | { over: true; check: boolean; result: GameResult; reason: VerdictReason }

export function judgePosition(board: Board): Verdict {
  const check = board.inCheck()
  const drawBy = (reason: VerdictReason): Verdict => ({ over: true, check, result: '1/2-1/2', reason })
  if (!board.hasLegal()) {
    // The side to move is the one that is mated, so the other side wins.
    return check ? { over: true, check, result: board.turn === WHITE ? '0-1' : '1-0', reason: 'checkmate' } : drawBy('stalemate')
  }
  if (board.insufficient()) return drawBy('material')
  // `half` counts the moves of both sides separately, so 100 means fifty each.
  if (board.half >= 100) return drawBy('fifty')
  if (board.repetitions() >= 3) return drawBy('repetition')
  return { over: false, check }
}

const countHeavyPieces = ({ counts }: Board, color: number): number =>
  counts[color | PAWN]! + counts[color | ROOK]! + counts[color | QUEEN]!
const countMinorPieces = ({ counts }: Board, color: number): number => counts[color | KNIGHT]! + counts[color | BISHOP]!

/** Whether neither side can mate: only kings, a single minor piece, or bishops that are all on squares of the same colour. */
export function insufficientMaterial(board: Board): boolean {
  if (countHeavyPieces(board, WHITE) + countHeavyPieces(board, BLACK) > 0) return false
  if (countMinorPieces(board, WHITE) + countMinorPieces(board, BLACK) <= 1) return true
  return board.counts[WHITE | KNIGHT]! + board.counts[BLACK | KNIGHT]! === 0 && bishopsOnOneColor(board)
}

function bishopsOnOneColor({ sq }: Board): boolean {
  let colors = 0
  for (let square = 0; square < 120; square++) {
    // Sets bit 1 for squares like a1 and bit 2 for squares like b1, so 3 means that bishops stand
    // on both colours.
    if ((sq[square]! & 7) === BISHOP) colors |= 1 << ((fileOf(square) + rankOf(square)) & 1)
  }
  return colors !== 3
}

/**
 * Looks at one side alone. A single bishop or knight isn't enough, but two minor pieces of any
 * kind are.
 */
export const canMate = (board: Board, color: number): boolean => countHeavyPieces(board, color) > 0 || countMinorPieces(board, color) >= 2
