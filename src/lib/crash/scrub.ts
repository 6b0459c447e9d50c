const MAX_MESSAGE = 300

/** In this order: what an earlier rule has replaced, a later one no longer sees. */
const SECRETS: [RegExp, string][] = [
  // A sign-in link, as the app has it and as it was sent.
  [/\/(auth\/link|l)\/(?!verify\b)[^\s/?#)"']+/g, '/$1/‹token›'],
  [/\beyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{8,}/g, '‹token›'],
  [/\b(?:bearer|basic)\s+[A-Za-z0-9.\-+/=]{8,}/gi, '‹token›'],
  [/[\w.+-]+@[\w-]+\.[\w.]{2,}/g, '‹email›'],
  [/(?:\+?98|0)9\d{9}\b/g, '‹phone›'],
  [/[0-9۰-۹]{6,}/g, '‹num›'],
  [/\b[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\b/gi, '‹id›'],
  [/\?[^\s)"']{3,}/g, '?‹query›'],
]

/** Takes what could identify or let in a person out of a text. */
export function scrub(text: string): string {
  for (const [pattern, mask] of SECRETS) text = text.replace(pattern, mask)
  return text.slice(0, MAX_MESSAGE)
}

/** A path with its ids and tokens replaced, so that equal screens have equal names. */
export function routeShape(path: string): string {
  const signInLink = /^\/(auth\/link|l)\//.exec(path)
  if (signInLink) return `${signInLink[0]}:id`
  const isId = (segment: string) => /^(?:\d+|[0-9a-f-]{16,}|u\d+)$/i.test(segment)
  return (
    path
      .split('/')
      .map((segment) => (isId(segment) ? ':id' : segment))
      .join('/') || '/'
  )
}
