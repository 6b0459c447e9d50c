const MAX_MESSAGE = 300
/** How much of a text is searched for secrets. Searching a whole page or a picture as text would block the app. */
const MAX_SEARCHED = 4000

/** The order matters: later rules no longer see what an earlier one has replaced. */
const SECRETS: [RegExp, string][] = [
  // A sign-in link, in the app's form and in the form that is sent to the user.
  [/\/(auth\/link|l)\/(?!verify\b)[^\s/?#)"']+/g, '/$1/‹token›'],
  [/\beyJ[\w-]{8,}\.[\w-]{8,}\.[\w-]{8,}/g, '‹token›'],
  [/\b(?:bearer|basic)\s+[A-Za-z0-9.\-+/=]{8,}/gi, '‹token›'],
  // Fields with a secret name, also lists of them: in JSON, in JSON within a string, or as a parameter.
  [
    /(\w*(?:token|password|secret|code)s?\\*["']?\s*[:=]\s*)(?:\[[^\]]*\]?|\\+"[^"]*"?|"(?:\\.|[^"\\])*"?|'[^']*'?|[^\s,;&)}\]]+)/gi,
    '$1‹secret›',
  ],
  [/[\w.+-]+@[\w-]+\.[\w.]{2,}/g, '‹email›'],
  // Phone numbers in any grouping, with or without their prefix.
  [/(?:\+|\b00|\b0|\b9)(?:[\s().-]{0,2}\d){9,14}\b/g, '‹phone›'],
  [/\d{6,}/g, '‹num›'],
  [/\b[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}\b/gi, '‹id›'],
  [/\?[^\s)"']{3,}/g, '?‹query›'],
]

/** Removes everything from a text that could identify a person or give access to their account. */
export function scrub(long: string): string {
  // Drops a word that was cut in two, because it would no longer be recognised as a secret.
  let text = long.length > MAX_SEARCHED ? long.slice(0, MAX_SEARCHED).replace(/\S*$/, '') : long
  // Converts Persian and Arabic digits.
  text = text.replace(/[۰-۹٠-٩]/g, (digit) => String(digit.charCodeAt(0) & 15))
  for (const [pattern, mask] of SECRETS) text = text.replace(pattern, mask)
  return text.slice(0, MAX_MESSAGE)
}

/** Replaces ids and tokens in a path, so that equal screens have equal names. */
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
