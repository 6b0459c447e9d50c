import type { Translate } from '#/core/i18n/hooks'
import type { BuiltKey, TextKey } from '#/core/i18n/translate'
import { bestFieldScore, searchTokens } from '#/core/text/match'

type Key = TextKey | BuiltKey

/** The text keys of a question, of its search keywords, and of its answer. */
interface FaqEntry {
  q: Key
  hits: Key
  a: Key
}

/** Questions with less than this share of the best score only have small words in common with the query. */
const LEAST_SHARE = 0.45

/** Returns the questions that match the words of the query best, in their original order. */
export function filterFaq<Entry extends FaqEntry>(entries: readonly Entry[], query: string, t: Translate): readonly Entry[] {
  const tokens = searchTokens(query)
  if (!tokens.length) return entries
  const scores = entries.map(({ q, hits, a }) => {
    const fields = [
      [t(q), 1],
      [t(hits), 0.9],
      [t(a), 0.6],
    ] as const
    // Short words such as "I" are part of every text.
    return tokens.reduce((sum, token) => sum + token.length * bestFieldScore(fields, token), 0)
  })
  const least = Math.max(...scores) * LEAST_SHARE
  return entries.filter((_, k) => scores[k]! > 0 && scores[k]! >= least)
}
