import { type NormalForm, sourceEnd } from './normalizeForWords'

export type ContactKind = 'handle' | 'url' | 'phone'

/** A finding in the text as it was written. */
export interface WordHit {
  start: number
  end: number
  /** The listed word in its normal form, or the kind of contact. */
  w: string
  sev: 'block' | 'review'
  kind: 'word' | ContactKind
}

/** Services whose name is followed by an account: «instagram: sara» says as much as a link. */
const SERVICES = new Set(['instagram', 'telegram', 'youtube', 'youtu'])
/** `ww`, because the normal form keeps two of three equal letters. */
const LINK_STARTS = new Set(['ww', 'http', 'https', 'kivora', ...SERVICES])
const ENDINGS = new Set(['com', 'ir', 'org', 'io', 'ws', 'xyz'])
/** Words of everyday sentences too, so only a link when written in one piece. */
const WORDLIKE_ENDINGS = new Set(['me', 'app', 'link', 'co', 'net'])

/** Whether two neighbouring words are parts of a link. What stands between them tells it from a sentence. */
function isLink(first: string, second: string, between: string): boolean {
  const mark = between.trim()
  const inOnePiece = mark === between
  if (mark.startsWith(':')) return (LINK_STARTS.has(first) && inOnePiece) || SERVICES.has(first)
  if (mark !== '.') return false
  if (inOnePiece && LINK_STARTS.has(first)) return true
  return /^[a-z0-9]+$/.test(first) && (ENDINGS.has(second) || (inOnePiece && WORDLIKE_ENDINGS.has(second)))
}

const MOBILE = /^(?:98|0098|0)?9[0-9]{9}$/

/** Adds the handles, links and Iranian mobile numbers of a text to the hits. */
export function detectContacts(form: NormalForm, hits: WordHit[]): void {
  const add = (kind: ContactKind, first: number, last: number) =>
    hits.push({ start: form.map[first]!, end: sourceEnd(form, last), w: kind, sev: 'review', kind })

  const words = [...form.text.matchAll(/\S+/g)].map(({ 0: text, index }) => ({ text, first: index, last: index + text.length - 1 }))
  for (const { text, first, last } of words) if (/^@.{4}/.test(text)) add('handle', first, last)

  words.forEach((word, i) => {
    const next = words[i + 1]
    if (!next) return
    // The rest of a run of letters, of which the form keeps two, still belongs to the word.
    const between = form.source.slice(sourceEnd(form, word.last), form.map[next.first]).replace(/^[^\s.:]+/, '')
    if (isLink(word.text, next.text, between)) add('url', word.first, next.last)
  })

  // The groups of a number may stand apart; a letter between them ends it.
  const runs = [...form.text.matchAll(/[0-9]+|[^0-9\s]+/g)]
  for (let i = 0; i < runs.length; i++) {
    let number = ''
    let end = i
    while (end < runs.length && /^[0-9]/.test(runs[end]![0]) && number.length < 13) number += runs[end++]![0]
    if (!MOBILE.test(number)) continue
    add('phone', runs[i]!.index, runs[end - 1]!.index + runs[end - 1]![0].length - 1)
    i = end - 1
  }
}
