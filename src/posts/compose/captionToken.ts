/** A tag or a name that is being written. */
export interface CaptionToken {
  kind: 'tag' | 'mention'
  /** Where its sign stands. */
  at: number
  /** What is written of it so far. */
  query: string
}

const TOKEN = /(?:^|\s)([#@])([\p{L}\p{N}_.\u200c]*)$/u

export function tokenAt(text: string, caret: number): CaptionToken | null {
  const [, sign, query] = TOKEN.exec(text.slice(0, caret)) ?? []
  if (!sign || query === undefined) return null
  return { kind: sign === '#' ? 'tag' : 'mention', at: caret - query.length - 1, query }
}
