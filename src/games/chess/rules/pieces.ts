/** A piece code is its type plus the colour bit: 1 to 6 is white, 9 to 14 black, 0 empty. */
export const WHITE = 0
export const BLACK = 8

export const PAWN = 1
export const KNIGHT = 2
export const BISHOP = 3
export const ROOK = 4
export const QUEEN = 5
export const KING = 6

export type PieceLetter = 'p' | 'n' | 'b' | 'r' | 'q' | 'k'
export type ColorLetter = 'w' | 'b'

/** By type. */
export const PIECE_LETTERS: readonly string[] = ['', 'p', 'n', 'b', 'r', 'q', 'k']
export const pieceLetter = (type: number): PieceLetter => PIECE_LETTERS[type] as PieceLetter

export const colorLetter = (color: number): ColorLetter => (color === WHITE ? 'w' : 'b')

export const KNIGHT_STEPS = [33, 31, 18, 14, -33, -31, -18, -14]
export const KING_STEPS = [1, -1, 16, -16, 17, 15, -17, -15]
export const DIAGONAL_STEPS = [17, 15, -17, -15]
export const ORTHOGONAL_STEPS = [1, -1, 16, -16]
