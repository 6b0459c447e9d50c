/*
 * Translates move words to UCI and algebraic notation, and UCI text back to a move word. Parsing
 * and telling twin pieces apart both rely on the list of legal moves from the caller, which must
 * belong to the current position. The notation is built from the board before the move, which is
 * then played for a moment to look for check.
 */
import type { Board } from './board'
import { MOVE_CAPTURE, MOVE_CASTLE, moveFrom, movePromo, moveTo } from './moveWord'
import { KNIGHT, PAWN, PIECE_LETTERS, pieceLetter, QUEEN } from './pieces'
import { fileOf, rankOf, squareIndex, squareName } from './squares'

export function moveUci(move: number): string {
  const promo = movePromo(move)
  return squareName(moveFrom(move)) + squareName(moveTo(move)) + (promo === 0 ? '' : pieceLetter(promo))
}

/** Parses a move in UCI notation. Returns 0 if it isn't legal. A promotion without a piece gives a queen. */
export function parseMove(text: string, legal: readonly number[]): number {
  if (text.length < 4) return 0
  const from = squareIndex(text.slice(0, 2))
  const to = squareIndex(text.slice(2, 4))
  const requestedPromo = PIECE_LETTERS.indexOf(text.charAt(4).toLowerCase())
  const isRequestedMove = (move: number) => {
    const promo = movePromo(move)
    // Without a known fifth letter, "a7a8" finds the promotion to a queen and "g1f3" the plain
    // move.
    return (
      moveFrom(move) === from && moveTo(move) === to && (requestedPromo > 0 ? promo === requestedPromo : promo === 0 || promo === QUEEN)
    )
  }
  return legal.find(isRequestedMove) ?? 0
}

export function moveSan(board: Board, move: number, legal: readonly number[]): string {
  // Castling must be tried first, because the last helper would write it as an ordinary king move.
  const text = castlingNotation(move) ?? pawnMove(board, move) ?? pieceMove(board, move, legal)
  board.make(move)
  // After `make` it is the opponent's turn, so both questions are about the opponent. `unmake` has
  // to follow, as the caller's board is used.
  const check = board.inCheck() ? (board.hasLegal() ? '+' : '#') : ''
  board.unmake()
  return text + check
}

function castlingNotation(move: number): string | null {
  if ((move & MOVE_CASTLE) === 0) return null
  return moveTo(move) > moveFrom(move) ? 'O-O' : 'O-O-O'
}

function pawnMove(board: Board, move: number): string | null {
  const from = moveFrom(move)
  if ((board.sq[from]! & 7) !== PAWN) return null
  const capture = move & MOVE_CAPTURE ? `${squareName(from).charAt(0)}x` : ''
  const promo = movePromo(move)
  return capture + squareName(moveTo(move)) + (promo >= KNIGHT ? `=${pieceLetter(promo).toUpperCase()}` : '')
}

function pieceMove(board: Board, move: number, legal: readonly number[]): string {
  const from = moveFrom(move)
  const to = moveTo(move)
  const piece = board.sq[from]!
  // Moves to other squares are mapped to `from`, which the filter drops. What remains are the
  // origins of identical pieces that can reach the same target.
  const twins = legal.map((other) => (moveTo(other) === to ? moveFrom(other) : from)).filter((at) => at !== from && board.sq[at] === piece)
  const name = squareName(from)
  let origin = ''
  // The file is preferred, then the rank, then both. Rooks on a1 and h1 give "Rad1", rooks on a1
  // and a5 give "R1a3".
  if (twins.length > 0) {
    if (twins.every((at) => fileOf(at) !== fileOf(from))) origin = name.charAt(0)
    else if (twins.every((at) => rankOf(at) !== rankOf(from))) origin = name.charAt(1)
    else origin = name
  }
  return pieceLetter(piece & 7).toUpperCase() + origin + (move & MOVE_CAPTURE ? 'x' : '') + squareName(to)
}
