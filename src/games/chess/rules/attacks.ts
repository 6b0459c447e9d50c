import { BISHOP, BLACK, DIAGONAL_STEPS, KING, KING_STEPS, KNIGHT, KNIGHT_STEPS, ORTHOGONAL_STEPS, PAWN, QUEEN, ROOK, WHITE } from './pieces'
import { OFF_BOARD } from './squares'

// Both tables are indexed by the difference between two squares, plus 119.

/** The step from the first square towards the second; 0 if they aren't on one line. */
const LINE_STEP = new Int8Array(239)
/** One bit per piece code that attacks the second square from the first if nothing is in between. */
const REACH = new Uint16Array(239)

function markReach(type: number, steps: readonly number[], far = 1): void {
  for (const step of steps) for (let n = 1; n <= far; n++) REACH[119 + step * n]! |= (1 << (type | WHITE)) | (1 << (type | BLACK))
}
markReach(KNIGHT, KNIGHT_STEPS)
markReach(KING, KING_STEPS)
markReach(BISHOP, DIAGONAL_STEPS, 7)
markReach(ROOK, ORTHOGONAL_STEPS, 7)
markReach(QUEEN, KING_STEPS, 7)
for (const side of [-1, 1]) {
  REACH[119 + 16 + side]! |= 1 << (PAWN | WHITE)
  REACH[119 - 16 + side]! |= 1 << (PAWN | BLACK)
}
for (const step of KING_STEPS) for (let n = 1; n < 8; n++) LINE_STEP[119 + step * n] = step

const canReach = (piece: number, from: number, to: number): boolean => ((REACH[119 + to - from]! >> piece) & 1) !== 0

/** Whether the first piece in this direction belongs to `color` and attacks the square. */
function attackedAlong(sq: Int8Array, square: number, step: number, color: number): boolean {
  let at = square + step
  while ((at & OFF_BOARD) === 0) {
    const piece = sq[at]!
    if (piece !== 0) return (piece & BLACK) === color && canReach(piece, at, square)
    at += step
  }
  return false
}

export function isAttacked(sq: Int8Array, square: number, color: number): boolean {
  const knight = color | KNIGHT
  for (let i = 0; i < 8; i++) {
    const at = square + KNIGHT_STEPS[i]!
    if ((at & OFF_BOARD) === 0 && sq[at] === knight) return true
  }
  for (let i = 0; i < 8; i++) if (attackedAlong(sq, square, KING_STEPS[i]!, color)) return true
  return false
}

/** Whether `color` attacks the square through `left`, which a piece has just left. */
export function isDiscoveredAttack(sq: Int8Array, square: number, left: number, color: number): boolean {
  const step = LINE_STEP[119 + left - square]!
  return step !== 0 && attackedAlong(sq, square, step, color)
}

/** Whether the piece on `from` attacks the square. */
export function attacksFrom(sq: Int8Array, from: number, square: number): boolean {
  if (!canReach(sq[from]!, from, square)) return false
  const step = LINE_STEP[119 + square - from]!
  if (step === 0) return true
  let at = from + step
  while (sq[at] === 0 && at !== square) at += step
  return at === square
}
