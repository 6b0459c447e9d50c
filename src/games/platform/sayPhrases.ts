import { type Fields, idOf, textOf } from '#/lib/readFields'
import type { Locale } from '#/ui/i18n/locale'

/** A phrase that players send each other with one tap. It travels as its id. */
export interface SayPhrase {
  id: string
  fa: string
  en: string
}

/** Null for what is no phrase. */
export function readPhrase(phrase: Fields): SayPhrase | null {
  const id = idOf(phrase.id)
  return id === null ? null : { id, fa: textOf(phrase.fa) ?? '', en: textOf(phrase.en) ?? '' }
}

const SIGN = 'say:'

export const isSayPhrase = (text: string): boolean => text.startsWith(SIGN)
export const toSayPhrase = (id: string): string => SIGN + id
export const sayPhraseId = (text: string): string => text.slice(SIGN.length)

export function sayPhraseText(phrases: readonly SayPhrase[], id: string, locale: Locale): string | undefined {
  const phrase = phrases.find((one) => one.id === id)
  return phrase && (phrase[locale] || phrase.fa)
}
