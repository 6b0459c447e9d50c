const MAX_MESSAGE = 300
/** What is looked through for secrets. On a whole page or picture as text, the search would hold the app up. */
const MAX_SEARCHED = 4000

/** In this order: what an earlier rule has replaced, a later one no longer sees. */
const SECRETS: [RegExp, string][] = [
  // A sign-in link, as the app has it and as it was sent.
  [/\/(auth\/link|l)\/(?!verify\b)[^\s/?#)"']+/g, '/$1/‹token›'],
  [/\beyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{8,}/g, '‹token›'],
  [/\b(?:bearer|basic)\s+[A-Za-z0-9.\-+/=]{8,}/gi, '‹token›'],
  // A field by its name, as JSON, within a JSON text, or as a parameter; a list of them, too.
  [
    /(\w*(?:token|password|secret|code)s?\\*["']?\s*[:=]\s*)(?:\[[^\]]*\]?|\\+"[^"]*"?|"(?:\\.|[^"\\])*"?|'[^']*'?|[^\s,;&)}\]]+)/gi,
    '$1‹secret›',
  ],
  [/[\w.+-]+@[\w-]+\.[\w.]{2,}/g, '‹email›'],
  // However its digits are grouped, and with or without what stands before a number here.
  [/(?:\+|\b00|\b0|\b9)(?:[\s().-]{0,2}\d){9,14}\b/g, '‹phone›'],
  [/\d{6,}/g, '‹num›'],
  [/\b[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\b/gi, '‹id›'],
  [/\?[^\s)"']{3,}/g, '?‹query›'],
]

/** Takes what could identify or let in a person out of a text. */
export function scrub(long: string): string {
  // A word that is cut in two would no longer be known as a secret.
  let text = long.length > MAX_SEARCHED ? long.slice(0, MAX_SEARCHED).replace(/\S*$/, '') : long
  // Persian and Arabic digits are digits too.
  text = text.replace(/[۰-۹٠-٩]/g, (digit) => String(digit.charCodeAt(0) & 15))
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
