import { patiently } from '#/lib/patiently'
import type * as areas from './areas'
import { type Bilingual, getLocale, type Locale, provideTexts } from './locale'
import * as startAreas from './startAreas'

type Areas = typeof areas
export type TextKey = { [Area in keyof Areas]: keyof Areas[Area] }[keyof Areas]

/** One flat map from key to text for each language. */
export const DICTIONARIES = { fa: {}, en: {} } as Record<Locale, Record<string, string>>

/** Takes in texts that come with the code that says them, which waits for no others. */
export function addTexts(areas: Record<string, Record<string, Bilingual>>): void {
  for (const area of Object.values(areas))
    for (const [key, { fa, en }] of Object.entries(area)) {
      DICTIONARIES.fa[key] = fa
      DICTIONARIES.en[key] = en
    }
}
addTexts(startAreas)

const FILES = { fa: () => import('virtual:texts/fa'), en: () => import('virtual:texts/en') }
const loads: Partial<Record<Locale, Promise<unknown>>> = {}

function load(locale: Locale): Promise<unknown> {
  loads[locale] ??= patiently(FILES[locale]).then(
    (file) => {
      DICTIONARIES[locale] = file.default
    },
    (error) => {
      delete loads[locale]
      throw error
    },
  )
  return loads[locale]
}

const sizeOf = (locale: Locale) => Object.keys(DICTIONARIES[locale]).length
// Before any are loaded, both languages have what the first paint shows.
provideTexts((locale) => (sizeOf(locale) < sizeOf(getLocale()) ? load(locale) : null))

/**
 * Brings the texts of everything that the first paint doesn't show. Whatever is loaded on demand waits for them, so nobody meets a
 * missing one.
 */
export async function loadTexts(): Promise<void> {
  const locale = getLocale()
  await load(locale)
  if (locale !== getLocale()) await loadTexts()
}
