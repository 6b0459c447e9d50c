import { dayKey } from '#/core/net/dayKey'
import { DAY } from '#/lib/time'
import { getLocale, type Locale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'

const dates: Partial<Record<Locale, Intl.DateTimeFormat>> = {}

/** The day of a message: today, yesterday, or the date in the language's calendar. */
export function dayLabel(time: number, now: number, locale = getLocale()): string {
  const day = dayKey(time)
  if (day === dayKey(now)) return translate(locale, 'msg.day.today')
  if (day === dayKey(now - DAY)) return translate(locale, 'msg.day.yesterday')
  dates[locale] ??= new Intl.DateTimeFormat(locale === 'fa' ? 'fa-IR' : 'en-US', { day: 'numeric', month: 'long' })
  return dates[locale].format(time)
}
