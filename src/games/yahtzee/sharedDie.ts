/** Spreads 32 bits evenly over 32 bits. */
export function hash32(value: number): number {
  let x = value ^ (value >>> 16)
  x = Math.imul(x, 2146121005)
  x ^= x >>> 15
  x = Math.imul(x, 2221713035)
  return (x ^ (x >>> 16)) >>> 0
}

/**
 * The face that a table's seed gives the die at a place, in a throw of a round; all count from 0. Whoever throws it sees the same,
 * whatever else they hold.
 */
export const sharedDie = (seed: number, round: number, roll: number, die: number): number =>
  1 + (hash32(seed ^ hash32(round * 1009 + roll * 131 + die * 17 + 7)) % 6)
