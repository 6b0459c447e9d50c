import { getLocale, type Locale } from './locale'

const TAG = { fa: 'fa-IR', en: 'en-US' } as const satisfies Record<Locale, string>
const SEPARATOR = { fa: '، ', en: ', ' } as const satisfies Record<Locale, string>
export const PERSIAN_DIGITS = '۰۱۲۳۴۵۶۷۸۹'

/** Creating a formatter takes much longer than using it, so they are cached. */
const formatters = new Map<string, Intl.NumberFormat>()
function getFormatter(locale: Locale, name: string, options: Intl.NumberFormatOptions): Intl.NumberFormat {
  const key = locale + name
  let made = formatters.get(key)
  if (!made) {
    made = new Intl.NumberFormat(TAG[locale], options)
    formatters.set(key, made)
  }
  return made
}

/** Small numbers don't use a formatter, because creating one would delay the first screen. */
export const formatNum = (value: number, locale = getLocale()): string =>
  Number.isInteger(value) && value >= 0 && value < 1000
    ? localizeDigits(String(value), locale)
    : getFormatter(locale, 'num', {}).format(value)

/** Without group separators: years, codes, scores. */
export const formatDigits = (value: number, locale = getLocale()): string =>
  getFormatter(locale, 'digits', { useGrouping: false }).format(value)

export const localizeDigits = (text: string, locale = getLocale()): string =>
  locale === 'fa' ? text.replace(/[0-9]/g, (digit) => PERSIAN_DIGITS.charAt(Number(digit))) : text

/** `value` is in percent: 42 means 42%. */
export const formatPercent = (value: number, locale = getLocale(), digits = 0): string =>
  getFormatter(locale, `percent${digits}`, { style: 'percent', maximumFractionDigits: digits }).format(value / 100)

export const formatList = (items: readonly (string | null | undefined | false)[], locale = getLocale()): string =>
  items.filter(Boolean).join(SEPARATOR[locale])

/** Below 10,000 the whole number, above that a short form such as 12.3K. */
export const formatCount = (value: number, locale = getLocale()): string =>
  value < 10_000 ? formatNum(value, locale) : getFormatter(locale, 'count', { notation: 'compact', maximumFractionDigits: 1 }).format(value)
