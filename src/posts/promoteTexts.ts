import { dayKey } from '#/core/clock/dayKey'
import { serverNow } from '#/core/clock/serverClock'
import type { Translate } from '#/core/i18n/hooks'
import type { Locale } from '#/core/i18n/locale'
import { formatDay, formatHourMinute } from '#/core/text/dates'
import { largestUnitText, spanText } from '#/core/text/durations'
import { MINUTE } from '#/lib/time'

type FormatNumber = (value: number) => string

/** Leaves out the minute that has begun, unless it is the last. */
const minutesLeft = (ms: number) => (ms > 0 ? Math.max(1, Math.ceil(ms / MINUTE) - 1) : 0)

/** The time left, in its two largest units. */
export const promoteSpanText = (ms: number, num: FormatNumber, t: Translate): string => spanText(minutesLeft(ms), 'promote', t, num)

/** The time left, in its largest unit. */
export const promoSpanShort = (ms: number, num: FormatNumber, t: Translate): string =>
  largestUnitText(minutesLeft(ms), { day: 'promote.span.day', hour: 'promote.span.hour', min: 'promote.span.min' }, t, num)

export function promoUntilText(until: number, locale: Locale, t: Translate, now = serverNow()): string {
  const c = formatHourMinute(until, locale)
  const tomorrow = new Date(now)
  tomorrow.setDate(tomorrow.getDate() + 1)
  const day = dayKey(until)
  if (day === dayKey(now)) return t('promote.until', { w: t('promote.when.today', { c }) })
  if (day === dayKey(tomorrow.getTime())) return t('promote.until', { w: t('promote.when.tomorrow', { c }) })
  return t('promote.until', { w: formatDay(until, locale) })
}
