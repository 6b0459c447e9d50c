import { loadUntilSuccess } from '#/core/net/connection/retry'
import { loadOnce } from '#/lib/loadOnce'
import { withRetries } from '#/lib/withRetries'
import type * as areas from './areas'
import { type Bilingual, getLocale, type Locale, provideTexts } from './locale'
import * as startAreas from './startAreas'

type Areas = typeof areas
export type TextKey = { [Area in keyof Areas]: keyof Areas[Area] }[keyof Areas]

/** For each language, one flat map from key to text. */
export const DICTIONARIES = { fa: {}, en: {} } as Record<Locale, Record<string, string>>

/** Adds texts that are bundled with the code that uses them, so that it doesn't have to wait for the other texts. */
export function addTexts(areas: Record<string, Record<string, Bilingual>>): void {
  for (const area of Object.values(areas))
    for (const [key, { fa, en }] of Object.entries(area)) {
      DICTIONARIES.fa[key] = fa
      DICTIONARIES.en[key] = en
    }
}
addTexts(startAreas)

const FILES = { fa: () => import('virtual:texts/fa'), en: () => import('virtual:texts/en') }
const load = loadOnce(async (locale: Locale) => {
  DICTIONARIES[locale] = (await withRetries(FILES[locale])).default
})

const countTexts = (locale: Locale) => Object.keys(DICTIONARIES[locale]).length
// At first, both languages contain only the texts of the first paint. A language that the user has just chosen may need the network.
provideTexts((locale) => (countTexts(locale) < countTexts(getLocale()) ? loadUntilSuccess(() => load(locale)) : null))

/** Loads all texts that the first paint doesn't need. Code that is loaded on demand waits for this, so no text is ever missing. */
export async function loadTexts(): Promise<void> {
  const locale = getLocale()
  await load(locale)
  if (locale !== getLocale()) await loadTexts()
}
