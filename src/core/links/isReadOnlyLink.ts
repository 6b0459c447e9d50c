import { matchRoutes } from 'react-router'

const HERE = 'https://here.invalid'

/** Query parameters with which a screen acts as soon as it opens: it searches for opponents, opens a table or takes a seat. */
const ACTS = ['quick', 'play', 'again', 'friend'] as const
/** Opening this address opens a table. */
const TABLE = '/ludo/lobby'

/** Whether the address asks a screen to act. Only parameters that `isReadOnlyLink` knows can be read. */
export const isActionLink = (act: (typeof ACTS)[number], params: URLSearchParams): boolean => params.get(act) === '1'

/** Whether a route from an untrusted source may open without a question. `openUntrustedLink` asks the user first about everything else. */
export function isReadOnlyLink(route: string): boolean {
  const { pathname, searchParams } = new URL(route, HERE)
  // Matched like the router does, which also opens `/LUDO/%6Cobby/`.
  return !matchRoutes([{ path: TABLE }], pathname) && !ACTS.some((name) => searchParams.has(name))
}

/**
 * Removes a table's id from a route from outside, because it would seat the user. Private tables are joined by their code, which asks
 * first.
 */
export function withoutSeat(route: string): string {
  const { pathname, searchParams, hash } = new URL(route, HERE)
  if (pathname === '/game' || !searchParams.has('room')) return route
  searchParams.delete('room')
  return pathname + (searchParams.size ? `?${searchParams}` : '') + hash
}
