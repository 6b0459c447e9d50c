export const LOCALES = ['fa', 'en'] as const
export type Locale = (typeof LOCALES)[number]

/** A text that arrives with data rather than from the dictionaries. */
export type Bilingual = Record<Locale, string>

export const DIR = { fa: 'rtl', en: 'ltr' } as const satisfies Record<Locale, string>

const isLocale = (value: unknown): value is Locale => value === 'fa' || value === 'en'

/** The stored language, else the one that the boot page left on the document. */
function initialLocale(): Locale {
  try {
    const stored = JSON.parse(localStorage.getItem('kv.settings') ?? 'null')?.state?.locale
    if (isLocale(stored)) return stored
  } catch {
    // no storage, or a damaged entry
  }
  return typeof document !== 'undefined' && document.documentElement.lang === 'en' ? 'en' : 'fa'
}

let current = initialLocale()
/** Another one than the current while its texts are on their way. */
let wanted = current
const listeners = new Set<() => void>()

export const getLocale = (): Locale => current

/** What brings a language's texts; `null`: they are there. */
let textsOf: (locale: Locale) => Promise<unknown> | null = () => null
export function provideTexts(texts: typeof textsOf): void {
  textsOf = texts
}

/** The switch happens when the texts are there: until then everything stays readable in the language before. */
export function setLocale(locale: Locale): void {
  wanted = locale
  const coming = locale === current ? null : textsOf(locale)
  if (!coming) change(locale)
  coming?.then(
    () => wanted === locale && change(locale),
    // Whoever asked for it has chosen it: the next start begins with it.
    () => {},
  )
}

function change(locale: Locale): void {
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
