import { type NormalForm, sourceEnd } from './normalizeForWords'

export type ContactKind = 'handle' | 'url' | 'phone'

/** A finding, with its position in the original text. */
export interface WordHit {
  start: number
  end: number
  /** The listed word in its normal form, or the kind of contact. */
  w: string
  sev: 'block' | 'review'
  kind: 'word' | ContactKind
}

/** Services whose name is often followed by an account: «instagram: sara» says as much as a link. */
const SERVICES = new Set(['instagram', 'telegram', 'youtube'])
/** `www`, which the normal form shortens to two letters. */
const WWW = 'ww'
const ENDINGS = new Set(['com', 'ir', 'org', 'io', 'ws', 'xyz'])
/** Endings that are also words. Directly after a dot, they still make a link: «sara.me». */
const WORDLIKE_ENDINGS = new Set(['me', 'app', 'link', 'co', 'net'])
/** After these words, a sentence may have ended without a space: «ok.me too». */
const SENTENCE_ENDS = new Set(
  `ok okay yes yeah yep no nope it that this them me you us him her now then here there too well good great nice cool fine fun love
  lol haha wow thanks please sorry sure right true done works`.split(/\s+/),
)

/** The sentence continues after the word. A link would end there, or continue with a path. */
const GOES_ON = /^[^\p{L}\d/\n]*[\p{L}\d]/u
const PATH = /^\/[\p{L}\d]/u

/** Whether two neighbouring words are parts of a link. The text around them distinguishes it from a sentence. */
function isLink(first: string, between: string, second: string, after: string): boolean {
  if (/^:\/\/[^\s/]*$/.test(between)) return true
  if (between.startsWith(':')) return SERVICES.has(first) && !GOES_ON.test(after)
  // After a full stop there is a space. In «example .com», the space comes before the dot.
  if (between.trim() !== '.' || /^\.\s/.test(between)) return false
  if (first === WWW) return true
  // With an account before it, it is an email address.
  if (!/^[a-z0-9]+(@[a-z0-9]+)?$/.test(first)) return false
  if (ENDINGS.has(second)) return true
  if (between !== '.') return false
  if (/^[a-z]{2,}$/.test(second) && PATH.test(after)) return true
  return WORDLIKE_ENDINGS.has(second) && !(SENTENCE_ENDS.has(first) && GOES_ON.test(after))
}

const MOBILE = /^(?:98|0098|0)?9[0-9]{9}$/

/** Adds the handles, links and Iranian mobile numbers in a text to `hits`. */
export function detectContacts(form: NormalForm, hits: WordHit[]): void {
  const { text, map, source } = form
  const addHit = (kind: ContactKind, start: number, end: number) => hits.push({ start, end, w: kind, sev: 'review', kind })
  /** An account name may contain signs that separate words elsewhere: «sara_m». */
  const accountEnd = (end: number) => end + (/^[\w.]*\w/.exec(source.slice(end))?.[0].length ?? 0)

  const words = [...text.matchAll(/\S+/g)].map(({ 0: word, index }) => ({
    word,
    start: map[index]!,
    end: sourceEnd(form, index + word.length - 1),
  }))
  words.forEach(({ word, start, end }, i) => {
    if (word.startsWith('@') && accountEnd(end) - start >= 5) addHit('handle', start, accountEnd(end))

    const next = words[i + 1]
    if (!next) return
    // The normal form keeps only two letters of a repetition. The others still belong to the word.
    const between = source.slice(end, next.start).replace(/^[^\s.:]+/, '')
    const isAccount = between.startsWith(':')
    const last = isAccount ? accountEnd(next.end) : next.end
    if (isLink(word, between, next.word, source.slice(last))) addHit('url', start, last)
  })

  // The groups of a number may be separated, but a letter between them ends the number.
  const runs = [...text.matchAll(/[0-9]+|[^0-9\s]+/g)]
  for (let i = 0; i < runs.length; i++) {
    let number = ''
    // The longest match counts, because «98 912 345 67» is also the start of a longer number.
    let last = -1
    for (let next = i; /^[0-9]/.test(runs[next]?.[0] ?? '') && number.length < 13; next++) {
      number += runs[next]![0]
      if (MOBILE.test(number)) last = next
    }
    if (last < 0) continue
    const { 0: digits, index } = runs[last]!
    addHit('phone', map[runs[i]!.index]!, sourceEnd(form, index + digits.length - 1))
    i = last
  }
}
