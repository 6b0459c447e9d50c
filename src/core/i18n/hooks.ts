// biome-ignore lint/style/noRestrictedImports: effects depend on the functions, so they must stay the same
import { useMemo, useSyncExternalStore } from 'react'
import { formatCount, formatDigits, formatList, formatNum, formatPercent } from './format'
import { type Bilingual, DIR, getLocale, type Locale, subscribeLocale } from './locale'
import { type BuiltKey, pick, type TextKey, type TextValues, translate } from './translate'

export const useLocale = (): Locale => useSyncExternalStore(subscribeLocale, getLocale, getLocale)

/**
 * The text direction of the page. For the app's own texts inside a board, a track or a conversation, which are left-to-right in every
 * language.
 */
export const useDir = () => DIR[useLocale()]

export interface Translate {
  (key: TextKey, values?: TextValues): string
  (key: TextKey | BuiltKey, values?: TextValues): string | undefined
}

/** Effects depend on these functions, so they keep their identity until the language changes. */
function useBound<T>(bind: (locale: Locale) => T): T {
  'use no memo' // It memoizes by itself.
  const locale = useLocale()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every caller passes the same binding on each render
  return useMemo(() => bind(locale), [locale])
}

export const useT = (): Translate =>
  useBound((locale) => ((key: TextKey, values?: TextValues) => translate(locale, key, values)) as Translate)
export const usePick = () => useBound((locale) => (pair: Bilingual) => pick(pair, locale))
export const useNum = () => useBound((locale) => (value: number) => formatNum(value, locale))
export const useDigits = () => useBound((locale) => (value: number) => formatDigits(value, locale))
export const usePercent = () => useBound((locale) => (value: number, digits?: number) => formatPercent(value, locale, digits))
export const useList = () => useBound((locale) => (items: Parameters<typeof formatList>[0]) => formatList(items, locale))
export const useCount = () => useBound((locale) => (value: number) => formatCount(value, locale))
