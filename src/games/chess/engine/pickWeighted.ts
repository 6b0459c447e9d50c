/** One of the items, as often as its share of the whole weight. There must be one. */
export function pickWeighted<Item>(items: readonly Item[], weigh: (item: Item) => number, random: () => number): Item {
  const weights = items.map(weigh)
  let rest = random() * weights.reduce((sum, weight) => sum + weight, 0)
  const drawn = weights.findIndex((weight) => {
    rest -= weight
    return rest <= 0
  })
  // Rounding can leave a last crumb that no weight covers.
  return items[Math.max(0, drawn)]!
}
