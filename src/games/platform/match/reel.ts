/** The side of a face, in px. */
export const REEL_FACE_PX = 108
const FACES = 8
const LAPS = 3
export const REEL_CELLS = FACES * LAPS
export const LAP_PX = FACES * REEL_FACE_PX

/** The eight faces of a lap. The same seed always gives the same ones; of a small pool some come again. */
export const reelFaces = <Face>(pool: readonly Face[], seed: number): Face[] =>
  pool.length ? Array.from({ length: FACES }, (_, k) => pool[(seed + 7 * k) % pool.length]!) : []

/** How far the strip has moved by now. */
export const readTranslateY = (element: Element | null): number => (element ? new DOMMatrix(getComputedStyle(element).transform).m42 : 0)

/** The cell in which the opponent appears: one lap below the one that is seen, or the last. */
export const landingRow = (offset: number): number => Math.min(Math.round(-offset / REEL_FACE_PX) + FACES, REEL_CELLS - 1)
