const HERE = 'https://here.invalid'

/** By these questions of its address a screen acts as soon as it opens: it looks for opponents, opens a table or takes a seat. */
const ACTS = ['quick', 'play', 'again', 'friend'] as const
/** Who comes here opens a table. */
const TABLE = '/ludo/lobby'

/** For every screen that acts by its address. It takes only those questions that a link is asked about before. */
export const asksTo = (act: (typeof ACTS)[number], asked: URLSearchParams): boolean => asked.get(act) === '1'

/** May it be opened from a text that anybody can have written? What does more than show something is asked about first, by `openFromOutside`. */
export function onlyShows(route: string): boolean {
  const { pathname, searchParams } = new URL(route, HERE)
  // The router finds screens whatever the letters' case, and with a stroke at the end.
  return pathname.toLowerCase().replace(/\/+$/, '') !== TABLE && !ACTS.some((name) => searchParams.has(name))
}

/**
 * A route that came from outside, without the number of a table: that would seat whoever follows it. To somebody's private table leads its
 * code alone, and there one is asked.
 */
export function withoutSeat(route: string): string {
  const { pathname, searchParams, hash } = new URL(route, HERE)
  if (pathname === '/game' || !searchParams.has('room')) return route
  searchParams.delete('room')
  return pathname + (searchParams.size ? `?${searchParams}` : '') + hash
}
