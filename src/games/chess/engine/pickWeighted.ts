/** Returns a random item, with probabilities proportional to the weights. The list must not be empty. */
export function pickWeighted<Item>(items: readonly Item[], weightOf: (item: Item) => number, random: () => number): Item {
  const weights = items.map(weightOf)
  let rest = random() * weights.reduce((sum, weight) => sum + weight, 0)
  const drawn = weights.findIndex((weight) => {
    rest -= weight
    return rest <= 0
  })
  // Rounding errors may leave a small rest after the last weight.
  return items[Math.max(0, drawn)]!
}
