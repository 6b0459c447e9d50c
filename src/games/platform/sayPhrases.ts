import type { Locale } from '#/core/i18n/locale'
import { type Fields, idOf, textOf } from '#/lib/readFields'

/** A phrase that players send with one tap. Only its id is transmitted. */
export interface SayPhrase {
  id: string
  fa: string
  en: string
}

/** Null if the value isn't a phrase. */
export function parsePhrase(phrase: Fields): SayPhrase | null {
  const id = idOf(phrase.id)
  return id === null ? null : { id, fa: textOf(phrase.fa) ?? '', en: textOf(phrase.en) ?? '' }
}

const PHRASE_PREFIX = 'say:'

export const isSayPhrase = (text: string): boolean => text.startsWith(PHRASE_PREFIX)
export const toSayPhrase = (id: string): string => PHRASE_PREFIX + id
export const sayPhraseId = (text: string): string => text.slice(PHRASE_PREFIX.length)

const TABLE = 'table:'

/** A message that calls the other players of an ended match to a private table. It is sent like a phrase, but never shown as one. */
export const toTableCall = (code: string): string => toSayPhrase(TABLE + code)
/** Returns the code of the table, or null for any other reaction. */
export const tableCallCode = (text: string): string | null =>
  isSayPhrase(text) && sayPhraseId(text).startsWith(TABLE) ? sayPhraseId(text).slice(TABLE.length) : null

export function sayPhraseText(phrases: readonly SayPhrase[], id: string, locale: Locale): string | undefined {
  const phrase = phrases.find((known) => known.id === id)
  return phrase && (phrase[locale] || phrase.fa)
}
