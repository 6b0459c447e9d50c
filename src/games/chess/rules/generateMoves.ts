/*
 * Writes the moves of the side to move into a list that the caller provides, without testing
 * whether they leave the own king attacked. Each helper gets the next free index and returns the
 * one after its last move, so the calls chain and entries before `start` stay untouched. With
 * `capturesOnly`, quiet moves are left out, except for promotions.
 */
import type { Board } from './board'
import { encodeMove, MOVE_CAPTURE, MOVE_CASTLE, MOVE_DOUBLE_PUSH, MOVE_EN_PASSANT } from './moveWord'
import { BISHOP, BLACK, DIAGONAL_STEPS, KING, KING_STEPS, KNIGHT, KNIGHT_STEPS, ORTHOGONAL_STEPS, PAWN, QUEEN, WHITE } from './pieces'
import { OFF_BOARD, rankOf } from './squares'

/**
 * By piece type. Queen and king share their eight directions and differ only in that the queen
 * slides.
 */
const PIECE_STEPS = [[], [], KNIGHT_STEPS, DIAGONAL_STEPS, ORTHOGONAL_STEPS, KING_STEPS, KING_STEPS]

/** Starts at a1 and goes row by row. The order matters, because the search prefers the earlier of two equal moves. */
export function generateMoves(board: Board, list: Int32Array, start: number, capturesOnly: boolean): number {
  const { sq, cellWords, turn } = board
  let next = start
  // Runs through 0, 4, 16, 20 and so on: two groups of four squares per rank, then a jump over the
  // eight off-board indexes.
  for (let corner = 0; corner < 120; corner += (corner & 4) === 0 ? 4 : 12) {
    for (let own = maskOwnPieces(cellWords[corner >> 2]!, turn); own !== 0; own &= own - 1) {
      // `own & -own` isolates the lowest set bit, and its position divided by 8 is the byte. Bit
      // 20 gives 2, the third square of the group. The loop then clears this bit with `own - 1`.
      const from = corner + ((31 - Math.clz32(own & -own)) >> 3)
      const type = sq[from]! & 7
      if (type === PAWN) next = pawnMoves(board, list, next, from, capturesOnly)
      else next = pieceMoves(board, list, next, from, type, capturesOnly)
      if (type === KING && !capturesOnly) next = generateCastles(board, list, next, from)
    }
  }
  return next
}

/**
 * Sets one bit in the byte of each of four neighbouring squares that holds a piece of this side. This is faster than checking every square.
 */
function maskOwnPieces(word: number, turn: number): number {
  // Moves the colour bit of each byte from 8 to 16, where the result marks its pieces.
  const black = (word & 0x08080808) << 1
  // Adding 15 carries every piece code into bit 16 (1 becomes 16, 14 becomes 29), while an empty
  // square stays at 15. No sum leaves its byte. The XOR then removes the black pieces.
  return turn === BLACK ? black : ((word + 0x0f0f0f0f) & 0x10101010) ^ black
}

function pieceMoves(board: Board, list: Int32Array, start: number, from: number, type: number, capturesOnly: boolean): number {
  const { sq, turn } = board
  const steps = PIECE_STEPS[type]!
  const slides = type >= BISHOP && type <= QUEEN
  let next = start
  for (let i = 0; i < steps.length; i++) {
    const step = steps[i]!
    // A step over the edge sets a bit of the mask: h4 is 55, and 56 contains 8. Negative squares
    // fail the test too.
    for (let to = from + step; (to & OFF_BOARD) === 0; to += step) {
      const targetPiece = sq[to]!
      if (targetPiece !== 0) {
        if ((targetPiece & BLACK) !== turn) list[next++] = encodeMove(from, to, 0, MOVE_CAPTURE)
        break
      }
      if (!capturesOnly) list[next++] = encodeMove(from, to)
      if (!slides) break
    }
  }
  return next
}

function pawnMoves(board: Board, list: Int32Array, start: number, from: number, capturesOnly: boolean): number {
  const { sq, turn, ep } = board
  const forward = turn === WHITE ? 16 : -16
  const rank = rankOf(from)
  const promotes = rank === (turn === WHITE ? 6 : 1)
  const ahead = from + forward
  let next = start
  if (sq[ahead] === 0) {
    // A promotion is listed even with `capturesOnly`.
    if (promotes) {
      next = addPromotions(list, next, from, ahead, 0)
    } else if (!capturesOnly) {
      list[next++] = encodeMove(from, ahead)
      const starts = rank === (turn === WHITE ? 1 : 6)
      // Only reached when the square directly ahead is empty, so a pawn can't jump over a piece.
      if (starts && sq[ahead + forward] === 0) list[next++] = encodeMove(from, ahead + forward, 0, MOVE_DOUBLE_PUSH)
    }
  }
  for (let to = ahead - 1; to <= ahead + 1; to += 2) {
    if ((to & OFF_BOARD) !== 0) continue
    const targetPiece = sq[to]!
    if (targetPiece === 0) {
      // An `ep` of -1 never matches, because off-board targets were skipped above.
      if (to === ep) list[next++] = encodeMove(from, to, 0, MOVE_CAPTURE | MOVE_EN_PASSANT)
    } else if ((targetPiece & BLACK) !== turn) {
      if (promotes) next = addPromotions(list, next, from, to, MOVE_CAPTURE)
      else list[next++] = encodeMove(from, to, 0, MOVE_CAPTURE)
    }
  }
  return next
}

function addPromotions(list: Int32Array, start: number, from: number, to: number, flags: number): number {
  let next = start
  // The queen comes first, so it is the earliest of the four otherwise equal entries.
  for (let type = QUEEN; type >= KNIGHT; type--) list[next++] = encodeMove(from, to, type, flags)
  return next
}

export function generateCastles(board: Board, list: Int32Array, start: number, king: number): number {
  const { sq, turn, castle } = board
  // Brings the rights of either side to the same two bits: 1 for the king's side, 2 for the
  // queen's side.
  const rights = turn === WHITE ? castle & 3 : castle >> 2
  if (rights === 0 || king !== (turn === WHITE ? 4 : 116) || board.inCheck()) return start
  let next = start
  if ((rights & 1) !== 0 && isFree(board, king, 1)) list[next++] = encodeMove(king, king + 2, 0, MOVE_CASTLE)
  // The square next to the rook (b1 or b8) must be empty but may be attacked, since the king
  // doesn't cross it.
  if ((rights & 2) !== 0 && sq[king - 3] === 0 && isFree(board, king, -1)) list[next++] = encodeMove(king, king - 2, 0, MOVE_CASTLE)
  return next
}

/** Whether the king can castle two squares in this direction. */
function isFree(board: Board, king: number, step: number): boolean {
  const { sq, turn } = board
  if (sq[king + step] !== 0 || sq[king + 2 * step] !== 0) return false
  return !board.attacked(king + step, turn ^ BLACK) && !board.attacked(king + 2 * step, turn ^ BLACK)
}
