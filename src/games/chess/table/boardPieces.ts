import type { Board } from '../rules/board'
import type { ColorLetter, PieceLetter } from '../rules/pieces'
import { fromIndex64 } from '../rules/squares'

/** A piece with its square from 0 to 63. */
export interface Piece {
  c: ColorLetter
  k: PieceLetter
  sq: number
}

/** A piece with an id that stays the same between positions, so that its moves can be animated. */
export interface BoardPiece extends Piece {
  id: number
}

/** From a1 to h8. */
export function boardPieces(board: Board): Piece[] {
  const pieces: Piece[] = []
  for (let sq = 0; sq < 64; sq++) {
    const piece = board.pieceAt(fromIndex64(sq))
    if (piece) pieces.push({ ...piece, sq })
  }
  return pieces
}

let lastPieceId = 0
const nextPieceId = (): number => ++lastPieceId

const squareDistance = (a: number, b: number) => Math.abs((a & 7) - (b & 7)) + Math.abs((a >> 3) - (b >> 3))

/** Assigns the pieces of a new position to those of the previous one. `removed`: pieces that no longer exist. */
export function matchPieceIds(before: readonly BoardPiece[], now: readonly Piece[]): { pieces: BoardPiece[]; removed: BoardPiece[] } {
  const pool = new Set(before)
  const known = new Map<Piece, number>()
  const reusePieceId = (piece: Piece, from: BoardPiece) => {
    known.set(piece, from.id)
    pool.delete(from)
  }
  const findSameKind = (piece: Piece) => [...pool].filter(({ c, k }) => c === piece.c && k === piece.k)

  // First the pieces that haven't moved, so that no other piece gets their id.
  for (const piece of now) {
    const same = findSameKind(piece).find(({ sq }) => sq === piece.sq)
    if (same) reusePieceId(piece, same)
  }
  for (const piece of now) {
    if (known.has(piece)) continue
    let nearest: BoardPiece | undefined
    for (const other of findSameKind(piece))
      if (!nearest || squareDistance(other.sq, piece.sq) < squareDistance(nearest.sq, piece.sq)) nearest = other
    if (nearest) reusePieceId(piece, nearest)
  }
  return { pieces: now.map((piece) => ({ ...piece, id: known.get(piece) ?? nextPieceId() })), removed: [...pool] }
}
