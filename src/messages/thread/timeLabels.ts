/*
 * Names the calendar day of a timestamp relative to now, trying today and yesterday before any
 * date is formatted.
 */
import { dayKey } from '#/core/clock/dayKey'
import { getLocale, type Locale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { formatDay } from '#/core/text/dates'
import { daysBetween } from '#/core/text/daysBetween'

/**
 * One formatter per locale, built on first use and kept, since constructing them is slow.
 */
const dates: Partial<Record<Locale, Intl.DateTimeFormat>> = {}

/** The day of a message: today, yesterday, or the date in the language's calendar. */
export function dayLabel(time: number, now: number, locale = getLocale()): string {
  const day = dayKey(time)
  if (day === dayKey(now)) return translate(locale, 'msg.day.today')
  if (daysBetween(time, now) === 1) return translate(locale, 'msg.day.yesterday')
  const date = formatDay(time, locale)
  // Takes the last space-separated word as the year, so formatDay must put the year last.
  const yearIn = (text: string) => text.split(' ').at(-1)
  if (yearIn(date) !== yearIn(formatDay(now, locale))) return date
  dates[locale] ??= new Intl.DateTimeFormat(locale === 'fa' ? 'fa-IR' : 'en-US', { day: 'numeric', month: 'long' })
  return dates[locale].format(time)
}
