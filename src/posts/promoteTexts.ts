import { dayKey } from '#/lib/dayKey'
import type { Translate } from '#/ui/i18n/hooks'
import type { Locale } from '#/ui/i18n/locale'
import { formatDay, formatHourMinute } from '#/ui/text/dates'

const HOUR = 60
const DAY = 24 * HOUR

type FormatNumber = (value: number) => string

/** The minute that has begun doesn't count, except the last. */
const minutesLeft = (ms: number) => (ms > 0 ? Math.max(1, Math.ceil(ms / 60_000) - 1) : 0)

/** The time left, in its two largest units. */
export function promoteSpanText(ms: number, num: FormatNumber, t: Translate): string {
  const left = minutesLeft(ms)
  const d = Math.floor(left / DAY)
  const h = Math.floor((left % DAY) / HOUR)
  const m = left % HOUR
  if (d) return h ? t('promote.span.dayHour', { d: num(d), h: num(h) }) : t('promote.span.day', { n: num(d) })
  if (h) return m ? t('promote.span.hourMin', { h: num(h), m: num(m) }) : t('promote.span.hour', { n: num(h) })
  return t('promote.span.min', { n: num(m) })
}

/** The time left, in its largest unit. */
export function promoSpanShort(ms: number, num: FormatNumber, t: Translate): string {
  const left = minutesLeft(ms)
  if (left >= DAY) return t('promote.span.day', { n: num(Math.floor(left / DAY)) })
  return left >= HOUR ? t('promote.span.hour', { n: num(Math.floor(left / HOUR)) }) : t('promote.span.min', { n: num(left) })
}

export function promoUntilText(until: number, locale: Locale, t: Translate, now = Date.now()): string {
  const c = formatHourMinute(until, locale)
  const tomorrow = new Date(now)
  tomorrow.setDate(tomorrow.getDate() + 1)
  const day = dayKey(until)
  if (day === dayKey(now)) return t('promote.until', { w: t('promote.when.today', { c }) })
  if (day === dayKey(tomorrow.getTime())) return t('promote.until', { w: t('promote.when.tomorrow', { c }) })
  return t('promote.until', { w: formatDay(until, locale) })
}
