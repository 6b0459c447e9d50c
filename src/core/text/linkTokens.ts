export type LinkKind = 'link' | 'tag' | 'mention' | 'code' | 'phone'
export interface LinkToken {
  text: string
  /** Null for plain text. */
  kind: LinkKind | null
}

/** An address without a scheme counts as a link if it has one of these endings. */
export const LINK_TLDS = [
  ...['com', 'net', 'org', 'ir', 'io', 'dev', 'app', 'me', 'co', 'tv', 'info', 'biz', 'xyz', 'online', 'site'],
  ...['shop', 'store', 'ai', 'world', 'live', 'news', 'blog', 'space', 'link', 'cloud', 'page', 'art', 'fun', 'life'],
]

const DIGIT = '[0-9۰-۹]'
/**
 * These characters and the invisible direction marks aren't part of an address. With them, a link could show a different address than it
 * opens.
 */
const OUTSIDE = '\\s<>«»"\'\\u200e\\u200f\\u202a-\\u202e\\u2066-\\u2069'
/** Punctuation after a link that belongs to the sentence around it. */
const CLOSING = '.,!?:;،؟؛)\\]'
/** Persian letters, marks and digits, without the commas and question marks in the same range. */
const PERSIAN = '\\u0610-\\u061a\\u0620-\\u0669\\u066e-\\u06d3\\u06d5-\\u06ff'
const HOST_END = `${OUTSIDE}/?#\\u0600-\\u06ff`
const GAP = '[ -]?'

/** A username with its @. Punctuation behind it belongs to the sentence. */
export const MENTION = '(?<![\\w.-])@[a-z0-9_](?:[a-z0-9_.]{0,28}[a-z0-9_])?'

const PATTERNS = [
  // A web address. Persian letters end its host, but belong to the rest.
  `(?:https?://|www\\.)[^${HOST_END}]*[^${HOST_END}${CLOSING}](?:[/?#][^${OUTSIDE}]*[^${OUTSIDE}${CLOSING}]|/)?`,
  // An address without its scheme, but not the second half of an e-mail address.
  `(?<![\\w@.-])(?:[a-z0-9-]{1,63}\\.)+(?:${LINK_TLDS.join('|')})\\b(?!@)(?:/[^${OUTSIDE}]*[^${OUTSIDE}${CLOSING}])?`,
  `#[a-z0-9_\\u200c${PERSIAN}]+`,
  MENTION,
  '`[^`\\r\\n]{1,64}`',
  // A mobile number, then a landline.
  `(?<!${DIGIT})(?:(?:\\+|00|۰۰)(?:98|۹۸)${GAP}|[0۰])[9۹]${DIGIT}{2}${GAP}${DIGIT}{3}${GAP}${DIGIT}{2}${GAP}${DIGIT}{2}(?!${DIGIT})`,
  `(?<!${DIGIT})[0۰]${DIGIT}{2}${GAP}${DIGIT}{8}(?!${DIGIT})`,
]
const LINK_PATTERNS = new RegExp(PATTERNS.join('|'), 'gi')
/** For the app's own texts, which contain codes. Any word of a certain length may be one. */
const SERVICE_LINK_PATTERNS = new RegExp([...PATTERNS, '(?<![\\w-])[a-z0-9][a-z0-9-]{3,22}[a-z0-9](?![\\w-])'].join('|'), 'gi')

/** Capital letters with at least one digit, such as KV-2041. */
export const isServiceCode = (word: string): boolean => /^[A-Z0-9-]+$/.test(word) && /[A-Z]/.test(word) && /[0-9]/.test(word)

export function tokenKind(match: string, service = false): LinkKind | null {
  if (match.startsWith('#')) return 'tag'
  if (match.startsWith('@')) return 'mention'
  if (match.startsWith('`')) return 'code'
  if (/^[+0۰][0-9۰-۹]/.test(match) && !/[a-z]/i.test(match)) return 'phone'
  if (/^(?:https?:\/\/|www\.)|\.[a-z]{2,}(?:\/|$)/i.test(match)) return 'link'
  return service && isServiceCode(match) ? 'code' : null
}

/**
 * Splits a text into plain pieces and tappable ones. Together they give the text again, except for the backticks around codes. Why not
 * linkifyjs: it knows neither Persian hashtags nor Iranian phone numbers.
 */
export function linkTokens(text: string, service = false): LinkToken[] {
  const tokens: LinkToken[] = []
  let end = 0
  for (const { 0: match, index } of text.matchAll(service ? SERVICE_LINK_PATTERNS : LINK_PATTERNS)) {
    const kind = tokenKind(match, service)
    if (!kind) continue
    if (index > end) tokens.push({ text: text.slice(end, index), kind: null })
    end = index + match.length
    // A closing bracket belongs to the address if its opening one does, as in /tehran_(city).
    if (kind === 'link' && text[end] === ')' && match.lastIndexOf('(') > match.lastIndexOf(')')) end++
    tokens.push({ text: kind === 'code' ? match.replaceAll('`', '') : text.slice(index, end), kind })
  }
  if (end < text.length) tokens.push({ text: text.slice(end), kind: null })
  return tokens
}

const MAX_TAG = 64
const SPELLINGS: Readonly<Record<string, string>> = { ي: 'ی', ك: 'ک', ۀ: 'ه', ة: 'ه' }

/** The server's key for a hashtag: «#كتاب‌خوانی» becomes «کتابخوانی». */
export function normalizeHashtag(tag: string): string {
  const letters = tag
    .slice(1)
    .toLowerCase()
    .replace(/[يكۀة]/g, (letter) => SPELLINGS[letter]!)
    .replace(/[^\p{L}\p{N}_]/gu, '')
  return Array.from(letters).slice(0, MAX_TAG).join('')
}
