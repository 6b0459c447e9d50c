import { normalizePersian, normalizeText } from './normalize'

/** The words of a query in unified spelling, without # and @ before them. */
export const searchTokens = (query: string): string[] =>
  normalizeText(query)
    .split(' ')
    .map((word) => word.replace(/^[#@]+/, ''))
    .filter(Boolean)

/** A text to search, and the weight of a match in it: 1 for a main field, less for others. */
type SearchField = readonly [text: string | null | undefined, weight: number]
/** The same with its text already in unified spelling. A search over many records prepares these. */
export type FoldedField = readonly [text: string, weight: number]

const foldFields = (fields: readonly SearchField[]): FoldedField[] => fields.map(([text, weight]) => [normalizeText(text ?? ''), weight])

function scoreFolded(text: string, token: string): number {
  if (!text || !token) return 0
  if (text === token) return 100
  const at = text.indexOf(token)
  if (at === 0) return 72
  if (at > 0) return text.includes(` ${token}`) ? 56 : 34
  // A name typed without its spaces, or with additional ones.
  if (!text.includes(' ') && !token.includes(' ')) return 0
  const joined = token.replaceAll(' ', '')
  return joined && text.replaceAll(' ', '').includes(joined) ? 20 : 0
}

function bestFolded(fields: readonly FoldedField[], token: string): number {
  let best = 0
  for (const [text, weight] of fields) best = Math.max(best, scoreFolded(text, token) * weight)
  return best
}

/** Like `matchScore`, for fields whose spelling is already unified. */
export function matchFolded(fields: readonly FoldedField[], tokens: readonly string[]): number {
  let total = 0
  for (const token of tokens) {
    const score = bestFolded(fields, token)
    if (!score) return 0
    total += score
  }
  return total
}

export const bestFieldScore = (fields: readonly SearchField[], token: string): number => bestFolded(foldFields(fields), token)

/** The sum for all words of a query, each with its best field. 0 if one of them doesn't match. */
export const matchScore = (fields: readonly SearchField[], tokens: readonly string[]): number => matchFolded(foldFields(fields), tokens)

/**
 * Whether a text contains a query. Both must already be normalised. Their spaces and half-spaces may differ, as in «علیرضا» and «علی رضا»,
 * but then the match has to start at the beginning of a word: "the art" doesn't contain "heart".
 */
export function includesFolded(text: string, wanted: string): boolean {
  if (text.includes(wanted)) return true
  const letters = wanted.replaceAll(' ', '')
  const joined = text.replaceAll(' ', '')
  if (!letters || !joined.includes(letters)) return false
  let start = 0
  return text.split(' ').some((word) => {
    const isWordStart = joined.startsWith(letters, start)
    start += word.length
    return isWordStart
  })
}

/** The position of a query in a displayed text, for highlighting it: the start and end in the original text. */
export function matchRange(text: string | null | undefined, query: string | null | undefined): [start: number, end: number] | null {
  const wanted = normalizeText(query ?? '')
  if (!text || !wanted) return null
  let folded = ''
  /** For each character of `folded`, its position in the original text. */
  const from: number[] = []
  for (let at = 0; at < text.length; at++) {
    const unit = normalizePersian(text[at]!)
    folded += unit
    for (let i = 0; i < unit.length; i++) from.push(at)
  }
  const found = folded.indexOf(wanted)
  return found < 0 ? null : [from[found]!, from[found + wanted.length - 1]! + 1]
}
