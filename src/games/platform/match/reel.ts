/** The width and height of a face, in px. */
export const REEL_FACE_PX = 108
const FACES = 8
const LAPS = 3
export const REEL_CELLS = FACES * LAPS
export const LAP_PX = FACES * REEL_FACE_PX

/** The eight faces of a lap. The same seed always returns the same ones, and a small pool repeats some. */
export const reelFaces = <Face>(pool: readonly Face[], seed: number): Face[] =>
  pool.length ? Array.from({ length: FACES }, (_, k) => pool[(seed + 7 * k) % pool.length]!) : []

/** The current offset of the strip. */
export const readTranslateY = (element: Element | null): number => (element ? new DOMMatrix(getComputedStyle(element).transform).m42 : 0)

/** The cell where the opponent appears: one lap below the visible one, or the last cell. */
export const landingRow = (offset: number): number => Math.min(Math.round(-offset / REEL_FACE_PX) + FACES, REEL_CELLS - 1)
