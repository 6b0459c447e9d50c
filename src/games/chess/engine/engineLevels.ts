interface EngineLevel {
  /** Search depth in plies. */
  depth: number
  /** How randomly it chooses among the moves, in centipawns; 0 always plays the best one. */
  noise: number
  /** Probability of choosing from the worse half of the moves. */
  slip: number
  /** Time limit in ms; 0 for none. */
  ms: number
  /** Number of plies for which it uses the opening book. */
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
