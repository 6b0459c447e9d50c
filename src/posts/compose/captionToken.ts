/** A tag or a mention that is being typed. */
export interface CaptionToken {
  kind: 'tag' | 'mention'
  /** Position of its # or @ in the text. */
  at: number
  /** The text between the # or @ and the cursor. */
  query: string
}

const TOKEN = /(?:^|\s)([#@])([\p{L}\p{N}_.\u200c]*)$/u

export function tokenAt(text: string, caret: number): CaptionToken | null {
  const [, sign, query] = TOKEN.exec(text.slice(0, caret)) ?? []
  if (!sign || query === undefined) return null
  return { kind: sign === '#' ? 'tag' : 'mention', at: caret - query.length - 1, query }
}
