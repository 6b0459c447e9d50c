import { diceSets } from './diceSets'

/**
 * What each hand of five is worth with so many throws left, played as well as can be, when `worth` judges the last dice.
 * Hands and sets go by their place in the dice sets.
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
      // The hands that a set can grow into are also those that it can be kept of.
      const made = hands[set]!
      for (let k = 0; k < made.length; k++) if (kept > best[made[k]!]!) best[made[k]!] = kept
    }
  }
  return best
}

/** What it is worth to keep a set and throw the other dice, when `after` says what the hands are worth then. */
export function worthOfKeeping(set: number, after: Float64Array): number {
  const { hands, chances } = diceSets()
  const made = hands[set]!
  const chance = chances[set]!
  // Always summed in this order: the last digits decide between holds that are equally good.
  let sum = 0
  for (let k = 0; k < made.length; k++) sum += chance[k]! * after[made[k]!]!
  return sum
}
