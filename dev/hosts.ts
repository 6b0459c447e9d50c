/** The hosts that a phone connects to. Tests serve all of them from one, so the path tells which one a request is for. */
const PATHS = {
  socket: /^\/app\/(?!a\/)/,
  cdn: /^\/app\/a\//,
  map: /^\/v1\/tiles/,
  photos: /^\/v1\/(files|clips|gifs\/\d+)\//,
  api: /^\/(v1|broadcasting)\//,
}

export type Host = keyof typeof PATHS

/** How a host fails. With `page`, a filter or a network that asks for a sign-in answers in its place. */
export type Outage = 'refuses' | 'hangs' | 'page'

export const FOREIGN_PAGE = '<!doctype html><title>Sign in to this network</title>'

/** The host that a request is for, by its address. None for the files that ship with the app. */
export function hostOf(address: string): Host | undefined {
  const { pathname } = new URL(address, 'http://localhost')
  return (Object.keys(PATHS) as Host[]).find((host) => PATHS[host].test(pathname))
}
