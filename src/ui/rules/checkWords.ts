import { type ContactKind, detectContacts, type WordHit } from './detectContacts'
import { findGameLinks } from './gameLinks'
import { leetForm, type NormalForm, normalizeForWords, sourceEnd, squeezedForm } from './normalizeForWords'
import { WORD_LIST, type WordEntry } from './wordList'

export type { WordHit }

/** Of the rules and the list together. */
export const WORDS_VERSION = 1

export type WordsVerdict = 'ok' | 'review' | 'block'
const WEIGHT: Readonly<Record<WordsVerdict, number>> = { ok: 0, review: 1, block: 2 }

type Policy = Readonly<Record<WordHit['sev'] | ContactKind, WordsVerdict>>
/** Names stand where everyone sees them and nobody can answer. */
const NAMES: Policy = { review: 'block', block: 'block', phone: 'block', handle: 'block', url: 'block' }
const TEXTS: Policy = { review: 'review', block: 'block', phone: 'review', handle: 'review', url: 'review' }

/** What a finding means in each field: a word by its severity, a contact by its kind. */
export const FIELD_POLICY = {
  name: NAMES,
  username: NAMES,
  channel: NAMES,
  board: NAMES,
  bio: TEXTS,
  caption: TEXTS,
  comment: TEXTS,
  /** The first message to someone who hasn't written yet. */
  request: { ...TEXTS, url: 'block' },
  message: { review: 'ok', block: 'ok', phone: 'ok', handle: 'ok', url: 'ok' },
} as const satisfies Record<string, Policy>
export type WordsField = keyof typeof FIELD_POLICY

export interface WordsCheck {
  verdict: WordsVerdict
  hits: WordHit[]
  version: number
}

const verdictOf = ({ kind, sev }: WordHit, field: WordsField): WordsVerdict => FIELD_POLICY[field][kind === 'word' ? sev : kind]

interface CompiledEntry extends WordEntry {
  /** The entry in its normal form. */
  c: string
}
let compiled: CompiledEntry[] | undefined

function findEntry({ c, sev, mode }: CompiledEntry, form: NormalForm, hits: WordHit[]): void {
  const { text, map } = form
  for (let at = text.indexOf(c); at >= 0; at = text.indexOf(c, at + 1)) {
    const end = at + c.length
    const whole = (at === 0 || text[at - 1] === ' ') && (end === text.length || text[end] === ' ')
    if (mode === 'any' || whole) hits.push({ start: map[at]!, end: sourceEnd(form, end - 1), w: c, sev, kind: 'word' })
  }
}

/** One finding for each stretch of the text, the gravest. */
function withoutDoubles(hits: readonly WordHit[]): WordHit[] {
  const bySpan = new Map<string, WordHit>()
  for (const hit of hits) {
    const span = `${hit.start}-${hit.end}`
    const kept = bySpan.get(span)
    if (!kept || (kept.sev === 'review' && hit.sev === 'block')) bySpan.set(span, hit)
  }
  return [...bySpan.values()].sort((a, b) => a.start - b.start)
}

/** Looks for offensive words and ways to reach someone outside the app, fast enough for every keystroke. */
export function checkWords(text: string, field: WordsField): WordsCheck {
  const hits: WordHit[] = []
  if (text.trim()) {
    compiled ??= WORD_LIST.map((entry) => ({ ...entry, c: normalizeForWords(entry.w).text }))
    const base = normalizeForWords(text)
    const leet = leetForm(base)
    const squeezed = squeezedForm(leet)
    for (const entry of compiled) {
      findEntry(entry, base, hits)
      if (leet.text !== base.text) findEntry(entry, leet, hits)
      if (entry.sev === 'block' && squeezed.text !== leet.text) findEntry(entry, squeezed, hits)
    }
    detectContacts(base, hits)
  }
  const ownLinks = findGameLinks(text)
  const kept = withoutDoubles(
    hits.filter(({ kind, start, end }) => kind !== 'url' || !ownLinks.some((link) => link.start <= start && end <= link.end)),
  )
  const verdict = kept.reduce<WordsVerdict>((worst, hit) => {
    const verdict = verdictOf(hit, field)
    return WEIGHT[verdict] > WEIGHT[worst] ? verdict : worst
  }, 'ok')
  return { verdict, hits: kept, version: WORDS_VERSION }
}

export const isBlockedText = (text: string, field: WordsField): boolean => checkWords(text, field).verdict === 'block'

/** The stretches that keep a text out of a field, for marking them. */
export const blockingHits = ({ hits }: WordsCheck, field: WordsField): WordHit[] => hits.filter((hit) => verdictOf(hit, field) === 'block')
