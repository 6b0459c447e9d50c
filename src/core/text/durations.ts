import { formatNum, localizeDigits } from '#/core/i18n/format'
import type { Translate } from '#/core/i18n/hooks'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { daysBetween } from './daysBetween'

type FormatNumber = (value: number) => string

/** Joins numbers with colons. All but the first have two digits: "2:05". With `wide`, the first has two as well: "02:05". */
export function clockDigits(parts: readonly number[], locale = getLocale(), wide = false): string {
  const text = parts.map((part, at) => (at || wide ? String(part).padStart(2, '0') : part)).join(':')
  return localizeDigits(text, locale)
}

/** Formats 65 seconds as "1:05", and 3665 as "1:01:05". Fractions of a second are dropped. */
export function timerText(seconds: number, locale = getLocale(), wide = false): string {
  const whole = Math.max(0, Math.floor(seconds) || 0)
  const minutes = Math.floor(whole / 60)
  return clockDigits(minutes < 60 ? [minutes, whole % 60] : [Math.floor(minutes / 60), minutes % 60, whole % 60], locale, wide)
}

/** A short text for how long ago something was, such as "5 min" or "yesterday". Both times are in ms since 1970. */
export function agoLabel(time: number, now: number, locale = getLocale()): string {
  const age = Math.max(0, now - time)
  const formatUnits = (unit: number) => ({ n: formatNum(Math.floor(age / unit), locale) })
  if (age < MINUTE) return translate(locale, 'msg.ago.now')
  if (age < HOUR) return translate(locale, 'msg.ago.min', formatUnits(MINUTE))
  if (age < DAY) return translate(locale, 'msg.ago.hour', formatUnits(HOUR))
  const days = daysBetween(time, now)
  if (days <= 1) return translate(locale, 'msg.ago.yesterday')
  return age < 7 * DAY
    ? translate(locale, 'msg.ago.day', { n: formatNum(days, locale) })
    : translate(locale, 'msg.ago.week', formatUnits(7 * DAY))
}

/** When a user was last active, from the time in minutes: "5 min ago". */
export function lastSeenLabel(minutes: number, locale = getLocale()): string {
  const formatValue = (key: TextKey, value: number) => translate(locale, key, { n: formatNum(Math.round(value), locale) })
  if (minutes < 1) return translate(locale, 'time.ago.now')
  if (minutes < 60) return formatValue('time.ago.min', minutes)
  if (minutes < 1440) return formatValue('time.ago.hour', minutes / 60)
  return minutes < 10_080 ? formatValue('time.ago.day', minutes / 1440) : translate(locale, 'time.ago.long')
}

/** The two largest units of a duration in minutes: "1 hr 30 min", "2 d 3 h". A boost is never shown in days. */
export function spanText(minutes: number, area: 'boost' | 'promote', t: Translate, num: FormatNumber): string {
  const d = area === 'boost' ? 0 : Math.floor(minutes / 1440)
  const h = Math.floor(minutes / 60) - 24 * d
  const m = minutes % 60
  if (d) return h ? t('promote.span.dayHour', { d: num(d), h: num(h) }) : t('promote.span.day', { n: num(d) })
  if (!h) return t(`${area}.span.min`, { n: num(m) })
  return m ? t(`${area}.span.hourMin`, { h: num(h), m: num(m) }) : t(`${area}.span.hour`, { n: num(h) })
}

/** The largest unit of a duration in minutes for which there is a text: "2 days left", "2h". */
export function largestUnitText(
  minutes: number,
  { day, hour, min }: { day?: TextKey; hour: TextKey; min: TextKey },
  t: Translate,
  num: FormatNumber,
): string {
  if (day && minutes >= 1440) return t(day, { n: num(Math.floor(minutes / 1440)) })
  return minutes >= 60 ? t(hour, { n: num(Math.floor(minutes / 60)) }) : t(min, { n: num(Math.floor(minutes)) })
}
