import type { Board } from '../rules/board'
import { BISHOP, BLACK, KNIGHT, QUEEN, ROOK, WHITE } from '../rules/pieces'
import { fileOf, rankOf } from '../rules/squares'

/** The advantage of the side to move, in centipawns. */
export function evaluate(board: Board): number {
  const { counts, turn } = board
  const whiteBishops = counts[WHITE | BISHOP]!
  const blackBishops = counts[BLACK | BISHOP]!
  const pair = (whiteBishops >= 2 ? 1 : 0) - (blackBishops >= 2 ? 1 : 0)

  // 24 with all pieces on the board, 0 with only pawns.
  const phase = Math.min(
    24,
    counts[WHITE | KNIGHT]! +
      counts[BLACK | KNIGHT]! +
      whiteBishops +
      blackBishops +
      2 * (counts[WHITE | ROOK]! + counts[BLACK | ROOK]!) +
      4 * (counts[WHITE | QUEEN]! + counts[BLACK | QUEEN]!),
  )
  let score = Math.round(((board.mg + 30 * pair) * phase + (board.eg + 50 * pair) * (24 - phase)) / 24)
  if (phase <= 6) {
    if (score > 300) score += mopUp(board.kings[0]!, board.kings[1]!)
    else if (score < -300) score -= mopUp(board.kings[1]!, board.kings[0]!)
  }
  return (turn === WHITE ? score : -score) + 10
}

/**
 * A bonus for driving the losing king away from the centre and bringing the own king close to it. Without it, the engine can't finish a won
 * endgame.
 */
function mopUp(winner: number, loser: number): number {
  const file = fileOf(loser)
  const rank = rankOf(loser)
  const fromCenter = Math.max(3 - file, file - 4) + Math.max(3 - rank, rank - 4)
  const apart = Math.abs(file - fileOf(winner)) + Math.abs(rank - rankOf(winner))
  return 10 * fromCenter + 4 * (14 - apart)
}
