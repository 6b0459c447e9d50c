/*
 * Works out from a FEN string how many points each side has on the board and which pieces it lacks
 * against a full set.
 */
import type { PieceLetter } from '../rules/pieces'
import { PIECE_FULL_SET, PIECE_POINTS } from './chessTables'

export interface Material {
  /** Points of the white pieces on the board. */
  w: number
  b: number
  /** The captured black pieces, the strongest first. */
  takenByW: PieceLetter[]
  takenByB: PieceLetter[]
}

type Taken = keyof typeof PIECE_FULL_SET

export function materialFromFen(fen: string): Material {
  // Only the first field holds the pieces. In the others, the `b` for Black's turn would count as
  // a bishop.
  const placement = fen.split(' ', 1)[0]!
  const countPieces = (sign: string) => placement.split(sign).length - 1
  const kinds = Object.keys(PIECE_FULL_SET) as Taken[]
  const countPoints = (sign: (kind: Taken) => string) => kinds.reduce((sum, kind) => sum + PIECE_POINTS[kind] * countPieces(sign(kind)), 0)
  // A second queen gives 1 − 2 = −1, and a negative length would make `Array` throw, hence the
  // limit at 0. A promoted pawn is listed as captured, since it is missing from the board.
  const findMissing = (sign: (kind: Taken) => string) =>
    kinds.flatMap((kind) => Array<PieceLetter>(Math.max(0, PIECE_FULL_SET[kind] - countPieces(sign(kind)))).fill(kind))
  const whiteSign = (kind: Taken) => kind.toUpperCase()
  const blackSign = (kind: Taken) => kind
  return { w: countPoints(whiteSign), b: countPoints(blackSign), takenByW: findMissing(blackSign), takenByB: findMissing(whiteSign) }
}
