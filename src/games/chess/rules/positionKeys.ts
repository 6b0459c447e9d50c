import { mulberry32 } from '#/lib/mulberry32'

/** A fixed seed, so that every thread generates the same keys. */
const ZOBRIST_SEED = 94879966

const draw = mulberry32(ZOBRIST_SEED)

/** Generates 64-bit keys, split into low and high halves. */
function drawKeys(count: number): [lo: Int32Array, hi: Int32Array] {
  const lo = new Int32Array(count)
  const hi = new Int32Array(count)
  for (let i = 0; i < count; i++) {
    lo[i] = draw() * 2 ** 32
    hi[i] = draw() * 2 ** 32
  }
  return [lo, hi]
}

/** By piece code × 128 + square. */
export const [ZOBRIST_PIECE_LO, ZOBRIST_PIECE_HI] = drawKeys(2048)
const [sideLo, sideHi] = drawKeys(1)
/** Included in the key when Black is to move. */
export const ZOBRIST_SIDE_LO = sideLo[0]!
export const ZOBRIST_SIDE_HI = sideHi[0]!
export const [ZOBRIST_CASTLE_LO, ZOBRIST_CASTLE_HI] = drawKeys(16)
/** By file. */
export const [ZOBRIST_EP_LO, ZOBRIST_EP_HI] = drawKeys(8)
