import { buildSettings } from '#/core/build/buildSettings'
import { CLOSING } from '#/core/rules/gameLinks'
import { normalizeReferralCode } from './referralCode'

const APP_SCHEME = 'kivora:'
const HERE = 'https://here.invalid'

/** Allowed formats of a link's parameters. */
const KINDS = { word: /^[\w-]{1,40}$/, yes: /^1$/ }

/**
 * Link formats with the screens that they open, tried from top to bottom, and the parameters that the screen receives. All other parameters
 * are dropped, because anyone can create a link.
 */
export const DEEP_LINK_ROUTES: readonly (readonly [from: string, to: string, takes?: Readonly<Record<string, keyof typeof KINDS>>])[] = [
  ['user/:username', '/u/:username'],
  ['u/:username', '/u/:username'],
  ['chat/:id', '/messages/:id'],
  ['messages', '/messages'],
  ['requests', '/messages?sheet=requests'],
  ['match/:id', '/messages?match=:id'],
  ['compose', '/post/new'],
  ['post/new', '/post/new'],
  ['post/:id/comments/:comment/:by', '/post/:id?c=1&comment=:comment&by=:by'],
  ['post/:id/comments/:comment', '/post/:id?c=1&comment=:comment'],
  ['post/:id/comments', '/post/:id?c=1'],
  ['post/:id', '/post/:id', { c: 'yes' }],
  ['p/:id', '/post/:id', { c: 'yes' }],
  ['sound/:id', '/sound/:id'],
  ['g/:code', '/game?room=:code'],
  ['game/room/:code', '/game?room=:code'],
  ['game/invite/:id/:g', '/game?invite=:id&g=:g'],
  ['game/invite/:id', '/game?invite=:id', { g: 'word' }],
  ['game/turn/:id', '/game?match=:id'],
  ['game/match/:id', '/game?match=:id'],
  ['game/quick', '/game?quick=1'],
  ['game', '/game'],
  ['quiz/challenge/:id', '/game?match=:id'],
  ['ludo/turn/:id', '/game?match=:id'],
  ['ludo/duel', '/ludo/lobby?seats=2'],
  ['ludo', '/ludo/lobby'],
  ['mission/:id', '/missions?open=:id'],
  ['missions', '/missions'],
  ['ranking/:game/:period', '/ranking?game=:game&period=:period'],
  ['ranking', '/ranking', { game: 'word', period: 'word' }],
  ['league/:season', '/tournaments?league=:season'],
  ['cup/:id', '/cup/:id'],
  ['cup', '/cup'],
  ['shop/:itemId', '/shop?item=:itemId'],
  ['wheel', '/wheel'],
  ['views', '/me?sheet=views'],
  ['gold', '/settings/gold'],
  ['wallet', '/settings/wallet'],
  ['rewards', '/rewards'],
  ['gifts', '/me/gifts'],
  ['me', '/me'],
  ['invite', '/me?sheet=invite'],
  ['boost/:id', '/boost?id=:id'],
  ['boost', '/boost'],
  // Campaigns are arranged with the team, who answer in support.
  ['ads/campaign/:id', '/settings/support'],
  ['ticket/:id', '/settings/support/:id'],
  ['tickets', '/settings/support'],
  ['verify', '/setup?step=verify'],
  ['settings/notifications', '/settings/notifications'],
  ['settings/security', '/settings/security'],
  ['settings/account', '/settings/account'],
  ['notifications', '/notifications'],
  ['news', '/notifications'],
  ['around', '/'],
  ['l/:token', '/auth/link/:token'],
]

interface AppLink {
  url: URL
  segments: string[]
}

/** Parses a link with the app's own scheme or public web host. Other links aren't app links. */
export function parseAppLink(text: string): AppLink | null {
  let url: URL
  try {
    url = new URL(text.trim().replace(CLOSING, ''))
  } catch {
    return null
  }
  const path = url.pathname.split('/').filter(Boolean)
  if (url.protocol === APP_SCHEME) return { url, segments: [url.host, ...path].filter(Boolean) }
  const host = buildSettings.publicWebHost
  if (!/^https?:$/.test(url.protocol) || (url.host !== host && url.host !== `www.${host}`)) return null
  const named = path.length > 1 && /^(en|fa)$/i.test(path[0]!)
  return { url, segments: named ? path.slice(1) : path }
}

/** The values that a pattern captures, or null if it doesn't match. */
function matchRoute(pattern: string, segments: string[]): Record<string, string> | null {
  const parts = pattern.split('/')
  if (parts.length !== segments.length) return null
  const found: Record<string, string> = {}
  for (const [k, part] of parts.entries()) {
    if (part.startsWith(':')) found[part.slice(1)] = segments[k]!
    else if (part !== segments[k]) return null
  }
  return found
}

/** The route of a link to one of our pages, or null. `isReadOnlyLink` decides whether it may open without a confirmation. */
export function routeForLink(text: string): string | null {
  const link = parseAppLink(text)
  if (!link) return null
  if (!link.segments.length) return '/'
  let segments: string[]
  try {
    segments = link.segments.map(decodeURIComponent)
  } catch {
    return null
  }
  for (const [from, to, takes = {}] of DEEP_LINK_ROUTES) {
    const found = matchRoute(from, segments)
    if (!found) continue
    const [path, ownQuery] = to.replace(/:(\w+)/g, (_, name) => encodeURIComponent(found[name] ?? '')).split('?') as [string, string?]
    const query = new URLSearchParams(ownQuery)
    for (const [name, kind] of Object.entries(takes)) {
      const value = link.url.searchParams.get(name)
      if (value !== null && KINDS[kind].test(value)) query.set(name, value)
    }
    return query.size ? `${path}?${query}` : path
  }
  return null
}

/** The invite code in a link's path or query. */
export function inviteCodeFromLink(text: string): string | null {
  const link = parseAppLink(text)
  if (!link) return null
  const [first, second] = link.segments
  if (link.segments.length === 2 && /^(i|invite)$/i.test(first!)) {
    const code = normalizeReferralCode(safeDecode(second!))
    if (code) return code
  }
  for (const name of ['ref', 'i', 'invite']) {
    const code = normalizeReferralCode(link.url.searchParams.get(name) ?? '')
    if (code) return code
  }
  return null
}

/** The username in an invite link. */
export const inviterFromLink = (text: string): string | undefined => parseAppLink(text)?.url.searchParams.get('u') ?? undefined

function safeDecode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}

/** The code in a store's install referrer, which may be a link or only the code. */
export const inviteCodeFromReferrer = (referrer: string): string | null =>
  inviteCodeFromLink(referrer) ?? inviteCodeFromLink(`https://${buildSettings.publicWebHost}/i/${encodeURIComponent(referrer)}`)

/** Returns a path inside the app; anything else becomes the start page. Used for push messages, links and notifications. */
export function safeRoute(route: unknown): string {
  if (typeof route !== 'string' || !route.startsWith('/')) return '/'
  try {
    // Parsed like the browser does, because "//host", "/.//host", "/\\host" and hidden control characters would lead outside.
    const { origin, pathname, search, hash } = new URL(route, HERE)
    return origin === HERE && !pathname.startsWith('//') ? pathname + search + hash : '/'
  } catch {
    return '/'
  }
}
