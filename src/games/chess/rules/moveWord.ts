/** A move is one integer: source and target square in 7 bits each, the promotion type in 3 bits, then flags. 0 means no move. */
export const MOVE_CAPTURE = 1 << 17
/** Always together with `MOVE_CAPTURE`. */
export const MOVE_EN_PASSANT = 1 << 18
export const MOVE_CASTLE = 1 << 19
export const MOVE_DOUBLE_PUSH = 1 << 20

export const encodeMove = (from: number, to: number, promo = 0, flags = 0): number => from | (to << 7) | (promo << 14) | flags

export const moveFrom = (move: number): number => move & 127
export const moveTo = (move: number): number => (move >> 7) & 127
export const movePromo = (move: number): number => (move >> 14) & 7
