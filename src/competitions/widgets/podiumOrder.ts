/** The first three in the order of a podium, from the left: second, first, third. */
export const podiumOrder = <Item>(best: readonly Item[]): { item: Item; place: 1 | 2 | 3 }[] =>
  ([2, 1, 3] as const).flatMap((place) => {
    const item = best[place - 1]
    return item === undefined ? [] : [{ item, place }]
  })
