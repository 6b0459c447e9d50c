import { dayKey } from '#/lib/dayKey'
import { formatNum } from '#/ui/i18n/format'
import { getLocale, type Locale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'

const DAY_MS = 24 * 60 * 60_000

/** When somebody was last here. */
export function lastSeenLabel(minutes: number, locale = getLocale()): string {
  const say = (key: 'time.ago.min' | 'time.ago.hour' | 'time.ago.day', value: number) =>
    translate(locale, key, { n: formatNum(Math.round(value), locale) })
  if (minutes < 1) return translate(locale, 'time.ago.now')
  if (minutes < 60) return say('time.ago.min', minutes)
  if (minutes < 1440) return say('time.ago.hour', minutes / 60)
  return minutes < 10_080 ? say('time.ago.day', minutes / 1440) : translate(locale, 'time.ago.long')
}

const dates: Partial<Record<Locale, Intl.DateTimeFormat>> = {}

/** The day of a message: today, yesterday, or its date in the calendar of the language. */
export function dayLabel(time: number, now: number, locale = getLocale()): string {
  const day = dayKey(time)
  if (day === dayKey(now)) return translate(locale, 'msg.day.today')
  if (day === dayKey(now - DAY_MS)) return translate(locale, 'msg.day.yesterday')
  dates[locale] ??= new Intl.DateTimeFormat(locale === 'fa' ? 'fa-IR' : 'en-US', { day: 'numeric', month: 'long' })
  return dates[locale].format(time)
}
