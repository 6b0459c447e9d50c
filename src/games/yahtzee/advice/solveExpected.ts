import { diceSets } from './diceSets'

/**
 * The expected value of each hand of five with this many throws left and perfect play. `worth` rates the final dice. Hands and sets are
 * identified by their index in the dice sets.
 */
export function solveExpected(worth: (hand: readonly number[], place: number) => number, throws: number): Float64Array {
  const { dice, hands } = diceSets()
  let best = new Float64Array(dice.length)
  for (let set = 0; set < best.length; set++) if (dice[set]!.length === 5) best[set] = worth(dice[set]!, set)
  for (let left = 0; left < throws; left++) {
    const after = best
    best = new Float64Array(dice.length).fill(Number.NEGATIVE_INFINITY)
    for (let set = 0; set < best.length; set++) {
      const kept = worthOfKeeping(set, after)
      // The hands that a set can grow into are also those from which it can be held.
      const made = hands[set]!
      for (let k = 0; k < made.length; k++) if (kept > best[made[k]!]!) best[made[k]!] = kept
    }
  }
  return best
}

/** The expected value of holding a set and throwing the other dice. `after`: the values of the resulting hands. */
export function worthOfKeeping(set: number, after: Float64Array): number {
  const { hands, chances } = diceSets()
  const made = hands[set]!
  const chance = chances[set]!
  // The order of this sum must not change, because rounding decides between equally good holds.
  let sum = 0
  for (let k = 0; k < made.length; k++) sum += chance[k]! * after[made[k]!]!
  return sum
}
