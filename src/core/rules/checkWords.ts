import { type ContactKind, detectContacts, type WordHit } from './detectContacts'
import { findGameLinks } from './gameLinks'
import { leetForm, type NormalForm, normalizeForWords, sourceEnd, squeezedForm } from './normalizeForWords'
import { HARMLESS, WORD_LIST, type WordEntry } from './wordList'

export type { WordHit }

/** The version of the rules and the list together. */
export const WORDS_VERSION = 1

type WordsVerdict = 'ok' | 'review' | 'block'
const WEIGHT: Readonly<Record<WordsVerdict, number>> = { ok: 0, review: 1, block: 2 }

type Policy = Readonly<Record<WordHit['sev'] | ContactKind, WordsVerdict>>
/** Names are visible to everyone, and nobody can reply to them. */
const NAMES: Policy = { review: 'block', block: 'block', phone: 'block', handle: 'block', url: 'block' }
const TEXTS: Policy = { review: 'review', block: 'block', phone: 'review', handle: 'review', url: 'review' }

/** The consequence of a finding in each field: for a word by its severity, for a contact by its kind. */
export const FIELD_POLICY = {
  name: NAMES,
  username: NAMES,
  channel: NAMES,
  board: NAMES,
  bio: TEXTS,
  caption: TEXTS,
  comment: TEXTS,
  /** The first message to a user who hasn't written yet. */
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
  /** The entry in normal form. */
  c: string
}
const compileEntry = (entry: WordEntry): CompiledEntry => ({ ...entry, c: normalizeForWords(entry.w).text })
let compiled: { listed: CompiledEntry[]; harmless: CompiledEntry[] } | undefined

/**
 * The forms of a text: unchanged, with digits and signs replaced by the letters they stand for, and with repeated letters reduced to one.
 */
interface Forms {
  base: NormalForm
  leet: NormalForm
  squeezed: NormalForm
}

function findIn(form: NormalForm, { c, sev, mode }: CompiledEntry, hits: WordHit[]): void {
  const { text, map } = form
  for (let at = text.indexOf(c); at >= 0; at = text.indexOf(c, at + 1)) {
    const end = at + c.length
    const whole = (at === 0 || text[at - 1] === ' ') && (end === text.length || text[end] === ' ')
    if (mode === 'any' || whole) hits.push({ start: map[at]!, end: sourceEnd(form, end - 1), w: c, sev, kind: 'word' })
  }
}

function findEntries(entries: readonly CompiledEntry[], { base, leet, squeezed }: Forms): WordHit[] {
  const hits: WordHit[] = []
  for (const entry of entries) {
    findIn(base, entry, hits)
    if (leet.text !== base.text) findIn(leet, entry, hits)
    if (entry.sev === 'block' && squeezed.text !== leet.text) findIn(squeezed, entry, hits)
  }
  return hits
}

type Span = Pick<WordHit, 'start' | 'end'>
const isInsideSpans = (spans: readonly Span[], { start, end }: Span) => spans.some((span) => span.start <= start && end <= span.end)

function findWords(base: NormalForm): WordHit[] {
  compiled ??= { listed: WORD_LIST.map(compileEntry), harmless: HARMLESS.map(compileEntry) }
  const leet = leetForm(base)
  const forms = { base, leet, squeezed: squeezedForm(leet) }
  const hits = findEntries(compiled.listed, forms)
  if (!hits.length) return hits
  const harmless = findEntries(compiled.harmless, forms)
  return hits.filter((hit) => !isInsideSpans(harmless, hit))
}

/** Keeps only the most severe finding for each stretch of the text. */
function dropDuplicateHits(hits: readonly WordHit[]): WordHit[] {
  const bySpan = new Map<string, WordHit>()
  for (const hit of hits) {
    const span = `${hit.start}-${hit.end}`
    const kept = bySpan.get(span)
    if (!kept || (kept.sev === 'review' && hit.sev === 'block')) bySpan.set(span, hit)
  }
  return [...bySpan.values()].sort((a, b) => a.start - b.start)
}

/** Finds offensive words and ways to contact a user outside the app. Fast enough to run at every keystroke. */
export function checkWords(text: string, field: WordsField): WordsCheck {
  const form = normalizeForWords(text)
  const hits = findWords(form)
  detectContacts(form, hits)
  const ownLinks = findGameLinks(text)
  const kept = dropDuplicateHits(hits.filter((hit) => hit.kind !== 'url' || !isInsideSpans(ownLinks, hit)))
  const verdict = kept.reduce<WordsVerdict>((worst, hit) => {
    const verdict = verdictOf(hit, field)
    return WEIGHT[verdict] > WEIGHT[worst] ? verdict : worst
  }, 'ok')
  return { verdict, hits: kept, version: WORDS_VERSION }
}

export const isBlockedText = (text: string, field: WordsField): boolean => checkWords(text, field).verdict === 'block'

/** The findings that block a text in this field, for marking them. */
export const blockingHits = ({ hits }: WordsCheck, field: WordsField): WordHit[] => hits.filter((hit) => verdictOf(hit, field) === 'block')
