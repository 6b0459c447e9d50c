import { DICTIONARIES, type TextKey } from './dictionaries'
import { type Bilingual, getLocale, type Locale } from './locale'

export type { TextKey }

/** A key put together from data at run time, such as a server's code: it may have no text. */
export type BuiltKey = string & { readonly built: unique symbol }
export const builtKey = (key: string): BuiltKey => key as BuiltKey

export type TextValues = Record<string, string | number>

/**
 * The text of a key with its `{placeholders}` filled. Numbers are formatted by the caller. English writes a number with its noun as
 * `{n|post|posts}`, and the noun alone, where the number stands apart, as `{n?post|posts}`. In Persian, only the verb follows the number.
 */
export function translate(locale: Locale, key: TextKey, values?: TextValues): string
export function translate(locale: Locale, key: TextKey | BuiltKey, values?: TextValues): string | undefined
export function translate(locale: Locale, key: TextKey | BuiltKey, values?: TextValues): string | undefined {
  let text: string | undefined = DICTIONARIES[locale][key]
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

/** Also with a plus before it, and between the invisible marks that keep a number's place in its line. */
const isOne = (value: string | number | undefined) => /^\p{Cf}*\+?[1۱]\p{Cf}*$/u.test(String(value))

/** A Latin name in a Persian sentence keeps what it ends with: without that the dot of an initial goes to its other side. */
const isolated = (name: string) => (/^[A-Za-z].*\W$/.test(name) ? `\u2068${name}\u2069` : name)

export const pick = (pair: Bilingual, locale = getLocale()): string => pair[locale]
