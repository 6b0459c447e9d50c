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

/** Returns the questions that match any word of the query, in their original order. */
export function filterFaq<Entry extends FaqEntry>(entries: readonly Entry[], query: string, t: Translate): readonly Entry[] {
  const tokens = searchTokens(query)
  if (!tokens.length) return entries
  return entries.filter(({ q, hits, a }) => {
    const fields = [
      [t(q), 1],
      [t(hits), 0.9],
      [t(a), 0.6],
    ] as const
    return tokens.some((token) => bestFieldScore(fields, token) > 0)
  })
}
