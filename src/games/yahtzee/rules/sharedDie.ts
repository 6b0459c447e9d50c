/** A hash function with 32 evenly distributed bits. */
export function hash32(value: number): number {
  let x = value ^ (value >>> 16)
  x = Math.imul(x, 2146121005)
  x ^= x >>> 15
  x = Math.imul(x, 2221713035)
  return (x ^ (x >>> 16)) >>> 0
}

/**
 * The face of a die, which depends only on the table's seed and on the round, throw and die, all counted from 0. All players get the same
 * face, whatever they hold.
 */
export const sharedDie = (seed: number, round: number, roll: number, die: number): number =>
  1 + (hash32(seed ^ hash32(round * 1009 + roll * 131 + die * 17 + 7)) % 6)
