import { inviteCodeFromLink, inviterFromLink, routeForLink } from './deepLinks'
import type { UntrustedPath } from './openUntrustedLink'

/** The target of a link: a path inside the app for `openUntrustedLink`, an invite code for `followInvite`, or a web page. */
type LinkPlace = { inside: UntrustedPath } | { invite: string; inviter?: string } | { outside: string; host: string }

/** Parses a link as a user typed it, with or without the protocol. Null if it isn't a web address. */
export function parseTypedUrl(text: string): LinkPlace | null {
  const address = /^https?:\/\//i.test(text) ? text : `https://${text}`
  const inside = routeForLink(address)
  if (inside) return { inside: inside as unknown as UntrustedPath }
  const invite = inviteCodeFromLink(address)
  if (invite) return { invite, inviter: inviterFromLink(address) }
  try {
    const { href, host, protocol, username } = new URL(address)
    // A user name before the host is only used to imitate another host.
    return /^https?:$/.test(protocol) && !username ? { outside: href, host } : null
  } catch {
    return null
  }
}
