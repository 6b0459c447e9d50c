/** A cell of the 15 × 15 grid. */
export type LudoCell = readonly [column: number, row: number]

/** A pawn's progress: -1 is the yard, 0 to 50 the ring from its seat's start, 51 to 55 the home lane, and 56 home. */
export const LUDO_YARD = -1
export const LUDO_HOME = 56
const LANE = 51

const rotateCell = ([column, row]: LudoCell): LudoCell => [14 - row, column]

/** Rotates seat 0's cells by a quarter turn for each further seat. */
function rotateForSeats(cells: readonly LudoCell[]): (readonly LudoCell[])[] {
  const second = cells.map(rotateCell)
  const third = second.map(rotateCell)
  return [cells, second, third, third.map(rotateCell)]
}

// biome-ignore format: a row a stretch
const QUARTER: LudoCell[] = [
  [1, 6], [2, 6], [3, 6], [4, 6], [5, 6],
  [6, 5], [6, 4], [6, 3], [6, 2], [6, 1], [6, 0],
  [7, 0], [8, 0],
]

/** The 52 squares that all seats share, clockwise. */
export const LUDO_RING = rotateForSeats(QUARTER).flat()
/** The ring square on which each seat's pawns start. */
export const LUDO_START = [0, 13, 26, 39]
/** Pawns can't be captured here: on the starting squares, and 8 squares after each. */
export const LUDO_SAFE_SQUARES = LUDO_START.flatMap((start) => [start, start + 8])
// biome-ignore format: one lane, one line
export const LUDO_HOME_LANES = rotateForSeats([[1, 7], [2, 7], [3, 7], [4, 7], [5, 7]])
export const LUDO_CENTER: LudoCell = [7, 7]

export const ludoRingSquare = (seat: number, progress: number): number | null =>
  progress >= 0 && progress < LANE ? (LUDO_START[seat]! + progress) % LUDO_RING.length : null

export function ludoCell(seat: number, progress: number): LudoCell | null {
  if (progress === LUDO_HOME) return LUDO_CENTER
  const square = ludoRingSquare(seat, progress)
  return (square === null ? LUDO_HOME_LANES[seat]![progress - LANE] : LUDO_RING[square]) ?? null
}

/** The cells that a pawn passes, without the one where it starts. */
export function ludoPath(seat: number, from: number, to: number): LudoCell[] {
  const cells: LudoCell[] = []
  for (let progress = from + 1; progress <= to; progress++) {
    const cell = ludoCell(seat, progress)
    if (cell) cells.push(cell)
  }
  return cells
}

/** The centre of a cell, as fractions of the board. */
export const cellCenter = ([column, row]: LudoCell): [number, number] => [(column + 0.5) / 15, (row + 0.5) / 15]

/** The fraction of a yard that its four pawn slots span. */
export const TOKEN_SCALE = 0.76

/** The top left cell of each seat's yard, which has 6 × 6 cells. */
// biome-ignore format: one line
const YARDS: LudoCell[] = [[0, 0], [9, 0], [9, 9], [0, 9]]

/** The centre of a seat's yard, as fractions of the board. */
export const ludoYardCenter = (seat: number): [number, number] => [(YARDS[seat]![0] + 3) / 15, (YARDS[seat]![1] + 3) / 15]

/** The four pawn slots in a seat's yard, as fractions of the board. */
export function ludoYardSlots(seat: number): [number, number][] {
  const [column, row] = YARDS[seat]!
  const slotOffset = (share: number) => 3 + (share - 0.5) * 6 * TOKEN_SCALE
  return [0.285, 0.717].flatMap((y) =>
    [0.287, 0.715].map((x): [number, number] => [(column + slotOffset(x)) / 15, (row + slotOffset(y)) / 15]),
  )
}
