/** Removes steps from a way for as long as the rest still `fails`. First halves, then ever smaller parts. */
export async function shorten<Step>(way: readonly Step[], fails: (way: readonly Step[]) => Promise<boolean>): Promise<readonly Step[]> {
  let shortest = way
  for (let size = Math.ceil(way.length / 2); size > 0; size = size === 1 ? 0 : Math.ceil(size / 2))
    for (let at = 0; at < shortest.length; ) {
      const rest = [...shortest.slice(0, at), ...shortest.slice(at + size)]
      if (await fails(rest)) shortest = rest
      else at += size
    }
  return shortest
}
