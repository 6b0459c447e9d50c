/**
 * Ludo's random generator. Returns a fraction in [0, 1) and the next seed. The next seed is the mixed value, not a counter; saved games
 * depend on this.
 */
export function ludoRandom(seed: number): [fraction: number, next: number] {
  const start = (seed + 0x6d2b79f5) | 0
  let word = Math.imul(start ^ (start >>> 15), start | 1)
  word ^= word + Math.imul(word ^ (word >>> 7), word | 61)
  return [((word ^ (word >>> 14)) >>> 0) / 2 ** 32, word >>> 0]
}
