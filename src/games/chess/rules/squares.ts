/**
 * A square is rank × 16 + file (a1 = 0, h8 = 119). Half of the 128 indexes are off the board, so a single bit test shows whether a step has
 * left it.
 */
export const OFF_BOARD = 0x88

export const fileOf = (square: number): number => square & 7
export const rankOf = (square: number): number => square >> 4

export const squareName = (square: number): string => 'abcdefgh'.charAt(fileOf(square)) + (rankOf(square) + 1)

/** Returns -1 for an invalid name. */
export function squareIndex(name: string): number {
  const file = name.charCodeAt(0) - 97
  const rank = name.charCodeAt(1) - 49
  return file >= 0 && file < 8 && rank >= 0 && rank < 8 ? rank * 16 + file : -1
}

/** Converts a square to its number from 0 to 63, row by row from a1. */
export const toIndex64 = (square: number): number => rankOf(square) * 8 + fileOf(square)
export const fromIndex64 = (index: number): number => (index >> 3) * 16 + (index & 7)
