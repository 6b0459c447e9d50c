export const LOCALES = ['fa', 'en'] as const
export type Locale = (typeof LOCALES)[number]

/** A text in both languages that isn't from the dictionaries but comes with data. */
export type Bilingual = Record<Locale, string>

export const DIR = { fa: 'rtl', en: 'ltr' } as const satisfies Record<Locale, string>

const isLocale = (value: unknown): value is Locale => value === 'fa' || value === 'en'

/** The stored language, or the one that the boot page has set on the document. */
function initialLocale(): Locale {
  try {
    const stored = JSON.parse(localStorage.getItem('kv.settings') ?? 'null')?.state?.locale
    if (isLocale(stored)) return stored
  } catch {
    // There is no storage, or the entry is damaged.
  }
  return typeof document !== 'undefined' && document.documentElement.lang === 'en' ? 'en' : 'fa'
}

let current = initialLocale()
/** The requested language. Differs from the current one while its texts are loading. */
let wanted = current
const listeners = new Set<() => void>()

export const getLocale = (): Locale => current

/** Loads the texts of a language, and retries until that succeeds. Returns `null` if they are already loaded. */
let textsOf: (locale: Locale) => Promise<unknown> | null = () => null
export function provideTexts(texts: typeof textsOf): void {
  textsOf = texts
}

/** The language changes only when its texts have loaded. Until then, everything stays in the previous language. */
export function setLocale(locale: Locale): void {
  wanted = locale
  const coming = locale === current ? null : textsOf(locale)
  if (!coming) applyLocale(locale)
  void coming?.then(() => wanted === locale && applyLocale(locale))
}

function applyLocale(locale: Locale): void {
  if (locale === current) return
  current = locale
  if (typeof document !== 'undefined') {
    document.documentElement.lang = locale
    document.documentElement.dir = DIR[locale]
  }
  for (const listener of listeners) listener()
}

export function subscribeLocale(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}
