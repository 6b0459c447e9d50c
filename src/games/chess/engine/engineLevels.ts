interface EngineLevel {
  /** How many plies it looks ahead. */
  depth: number
  /** How freely it picks among the moves, in hundredths of a pawn; 0 for always the best. */
  noise: number
  /** How often it slips and plays one of the worse half. */
  slip: number
  /** 0 for as long as its depth takes. */
  ms: number
  /** For how many plies it knows the opening book. */
  book: number
}

// biome-ignore format: a level a line
export const ENGINE_LEVELS: readonly EngineLevel[] = [
  { depth: 1, noise: 320, slip: 0.22, ms: 0, book: 2 },
  { depth: 1, noise: 190, slip: 0.14, ms: 0, book: 4 },
  { depth: 2, noise: 120, slip: 0.08, ms: 0, book: 6 },
  { depth: 2, noise: 75, slip: 0.05, ms: 0, book: 8 },
  { depth: 3, noise: 48, slip: 0.03, ms: 0, book: 10 },
  { depth: 3, noise: 28, slip: 0.015, ms: 0, book: 12 },
  { depth: 4, noise: 14, slip: 0.005, ms: 0, book: 14 },
  { depth: 6, noise: 0, slip: 0, ms: 700, book: 16 },
  { depth: 10, noise: 0, slip: 0, ms: 1500, book: 18 },
  { depth: 64, noise: 0, slip: 0, ms: 2800, book: 20 },
]
