/** Letters that join. A word split into them would be unreadable. */
const JOINED = /[\u0600-\u06ff\u0750-\u077f\ufb50-\ufdff\ufe70-\ufeff]/

export type TextPiece = 'word' | 'char' | 'line'

/** The unit by which the text can be split, and the pieces. Together, they give the whole text except for empty lines. */
export function splitText(text: string, wanted: TextPiece): { per: TextPiece; pieces: string[] } {
  const per = wanted === 'char' && JOINED.test(text) ? 'word' : wanted
  if (per === 'char') return { per, pieces: Array.from(text) }
  const pieces = per === 'line' ? text.split('\n') : text.split(/(?<=\s)(?=\S)/)
  return { per, pieces: pieces.filter(Boolean) }
}
