/**
 * Returns 0 to n − 1, starting with the middle, then the middles of the remaining parts. If the work stops early, the checked items are
 * still spread evenly.
 */
export function bisectionOrder(n: number): number[] {
  const order: number[] = []
  const ranges: [low: number, high: number][] = [[0, n - 1]]
  for (const [low, high] of ranges) {
    if (low > high) continue
    const middle = (low + high) >> 1
    order.push(middle)
    ranges.push([low, middle - 1], [middle + 1, high])
  }
  return order
}
