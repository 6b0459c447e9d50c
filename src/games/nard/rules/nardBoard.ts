/** Side 0 has the light checkers, side 1 the dark ones. */
export type NardSide = 0 | 1
export type NardPair<T = number> = [side0: T, side1: T]

export interface NardBoard {
  /** The 24 points. Positive numbers are side 0's checkers, negative ones side 1's. */
  pts: number[]
  bar: NardPair
  off: NardPair
}

export const NARD_CHECKERS = 15
/** The source of a step from the bar, and the target of a step off the board. */
export const NARD_BAR = 24
export const NARD_OFF = -1

export const otherNardSide = (side: NardSide): NardSide => (side === 0 ? 1 : 0)

/**
 * Converts a board point to a side's own numbering, and back. There, 0 to 5 is the side's home board and 23 the point furthest from home.
 */
export const nardPoint = (side: NardSide, i: number): number => (side === 0 ? i : 23 - i)

/** The checkers on a side's own point `i`: positive for its own, negative for the opponent's. */
export const nardCount = (board: NardBoard, side: NardSide, i: number): number => (side === 0 ? board.pts[i]! : -board.pts[23 - i]!)

export function nardStartBoard(): NardBoard {
  const pts = Array<number>(24).fill(0)
  for (const [i, count] of [[23, 2] as const, [12, 5] as const, [7, 3] as const, [5, 5] as const]) {
    pts[i] = count
    pts[23 - i] = -count
  }
  return { pts, bar: [0, 0], off: [0, 0] }
}

/** The pips that a side still has to move. */
export function pipCount(board: NardBoard, side: NardSide): number {
  let pips = board.bar[side] * 25
  for (let i = 0; i < 24; i++) pips += Math.max(0, nardCount(board, side, i)) * (i + 1)
  return pips
}

/** The side's own point with its rearmost checker: 24 on the bar, -1 if all are off. */
export function nardRearmost(board: NardBoard, side: NardSide): number {
  if (board.bar[side] > 0) return NARD_BAR
  let i = 23
  while (i >= 0 && nardCount(board, side, i) <= 0) i--
  return i
}

export const nardAllHome = (board: NardBoard, side: NardSide): boolean => nardRearmost(board, side) < 6

/** Equal positions have equal keys. */
export const nardBoardKey = ({ pts, bar, off }: NardBoard): string => `${pts}|${bar}|${off}`
