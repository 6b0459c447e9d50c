import { inviteCodeFromLink, routeForLink } from './deepLinks'
import type { StrangersPath } from './openFromOutside'

/** Where a link leads: to a path inside the app, which `openFromOutside` opens, to an invitation, for `followInvite`, or to a page of the web. */
type LinkPlace = { inside: StrangersPath } | { invite: string } | { outside: string; host: string }

/** Reads a link as a person wrote it, with or without its beginning. Null for whatever is no web address. */
export function readLink(text: string): LinkPlace | null {
  const address = /^https?:\/\//i.test(text) ? text : `https://${text}`
  const inside = routeForLink(address)
  if (inside) return { inside: inside as unknown as StrangersPath }
  const invite = inviteCodeFromLink(address)
  if (invite) return { invite }
  try {
    const { href, host, protocol, username } = new URL(address)
    // A name before the host serves only to look like another host.
    return /^https?:$/.test(protocol) && !username ? { outside: href, host } : null
  } catch {
    return null
  }
}
