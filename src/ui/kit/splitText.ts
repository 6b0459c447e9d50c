/** Letters that join: a word torn into them can't be read. */
const JOINED = /[\u0600-\u06ff\u0750-\u077f\ufb50-\ufdff\ufe70-\ufeff]/

export type TextPiece = 'word' | 'char' | 'line'

/** The piece that a text can be split into, and the pieces: together they are the text, but for empty lines. */
export function splitText(text: string, wanted: TextPiece): { per: TextPiece; pieces: string[] } {
  const per = wanted === 'char' && JOINED.test(text) ? 'word' : wanted
  if (per === 'char') return { per, pieces: Array.from(text) }
  const pieces = per === 'line' ? text.split('\n') : text.split(/(?<=\s)(?=\S)/)
  return { per, pieces: pieces.filter(Boolean) }
}
