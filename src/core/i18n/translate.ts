import { isPhoneDateWrong } from '#/core/clock/serverClock'
import { DICTIONARIES, type TextKey } from './dictionaries'
import { type Bilingual, getLocale, type Locale } from './locale'

export type { TextKey }

/** A key that is built at runtime, for example from a server's code. It may have no text. */
export type BuiltKey = string & { readonly built: unique symbol }
export const builtKey = (key: string): BuiltKey => key as BuiltKey

export type TextValues = Record<string, string | number>

/**
 * Returns the text of a key with its `{placeholders}` filled. The caller formats the numbers. In English, `{n|post|posts}` is replaced by
 * the number and its noun, and `{n?post|posts}` by the noun alone. In Persian, only the verb depends on the number.
 */
export function translate(locale: Locale, key: TextKey, values?: TextValues): string
export function translate(locale: Locale, key: TextKey | BuiltKey, values?: TextValues): string | undefined
export function translate(locale: Locale, key: TextKey | BuiltKey, values?: TextValues): string | undefined {
  let text: string | undefined = DICTIONARIES[locale][isAboutNetwork(key) && isPhoneDateWrong() ? 'auth.error.date' : key]
  if (text?.includes('|'))
    text = text.replace(/\{(\w+)([|?])(.+?)\|(.+?)\}/g, (_, name, mark, one, many) => {
      const noun = isOne(values?.[name]) ? one : many
      return mark === '|' ? `{${name}} ${noun}` : noun
    })
  if (text && values)
    for (const [name, value] of Object.entries(values))
      text = text.replaceAll(`{${name}}`, () => (name === 'name' && locale === 'fa' ? isolated(String(value)) : String(value)))
  return text
}

const isAboutNetwork = (key: string) => /^(offline\.body|(failure|auth\.\w+)\.offline)$/.test(key)

/** Also matches a number with a plus sign, or between invisible direction marks. */
const isOne = (value: string | number | undefined) => /^\p{Cf}*\+?[1۱]\p{Cf}*$/u.test(String(value))

/**
 * Isolates a Latin name in a Persian sentence. Otherwise punctuation at its end, such as the dot of an initial, moves to the other side.
 */
const isolated = (name: string) => (/^[A-Za-z].*\W$/.test(name) ? `\u2068${name}\u2069` : name)

export const pick = (pair: Bilingual, locale = getLocale()): string => pair[locale]
