import { dayKey } from '#/lib/dayKey'
import { formatNum } from '#/ui/i18n/format'
import { getLocale, type Locale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'

const MINUTE_MS = 60_000
const HOUR_MS = 60 * MINUTE_MS
const DAY_MS = 24 * HOUR_MS

/** How long ago it was, as short as a list needs it. */
export function agoLabel(time: number, now: number, locale = getLocale()): string {
  const age = Math.max(0, now - time)
  const count = (unit: number) => ({ n: formatNum(Math.floor(age / unit), locale) })
  if (age < MINUTE_MS) return translate(locale, 'msg.ago.now')
  if (age < HOUR_MS) return translate(locale, 'msg.ago.min', count(MINUTE_MS))
  if (age < DAY_MS) return translate(locale, 'msg.ago.hour', count(HOUR_MS))
  if (age < 2 * DAY_MS) return translate(locale, 'msg.ago.yesterday')
  return age < 7 * DAY_MS ? translate(locale, 'msg.ago.day', count(DAY_MS)) : translate(locale, 'msg.ago.week', count(7 * DAY_MS))
}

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
