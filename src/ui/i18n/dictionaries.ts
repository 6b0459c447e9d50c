import * as areas from './areas'
import type { Bilingual, Locale } from './locale'

type Areas = typeof areas
export type TextKey = { [Area in keyof Areas]: keyof Areas[Area] }[keyof Areas]

/** One flat map from key to text for each language. */
export const DICTIONARIES = { fa: {}, en: {} } as Record<Locale, Record<string, string>>
for (const area of Object.values(areas))
  for (const [key, text] of Object.entries<Bilingual>(area)) {
    DICTIONARIES.fa[key] = text.fa
    DICTIONARIES.en[key] = text.en
  }
