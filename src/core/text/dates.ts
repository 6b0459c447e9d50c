import { serverNow } from '#/core/clock/serverClock'
import { localizeDigits } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { clockDigits } from '#/core/text/durations'
import { daysBetween } from './daysBetween'
import { type CalendarDate, GREGORIAN_MONTHS_EN, gregorianToJalali, JALALI_MONTHS_FA } from './jalali'

const ymdOf = (time: number): CalendarDate => {
  const day = new Date(time)
  return { y: day.getFullYear(), m: day.getMonth() + 1, d: day.getDate() }
}
/** Reads a day in the server's format: "2026-12-23". */
export function parseIsoDay(text: string): CalendarDate | null {
  if (!/^\d{4}-\d\d-\d\d$/.test(text)) return null
  const [y, m, d] = text.split('-').map(Number)
  return { y: y!, m: m!, d: d! }
}

/** Formats a Gregorian day: "۲ دی ۱۴۰۵", "23 December 2026". */
export function formatYmd(date: CalendarDate, locale = getLocale()): string {
  if (locale === 'en') return `${date.d} ${GREGORIAN_MONTHS_EN[date.m - 1]} ${date.y}`
  const { y, m, d } = gregorianToJalali(date)
  return localizeDigits(`${d} ${JALALI_MONTHS_FA[m - 1]} ${y}`, locale)
}

export const formatDay = (time: number, locale = getLocale()): string => formatYmd(ymdOf(time), locale)

/** Returns a text that isn't a valid day unchanged. */
export function formatIsoDay(text: string, locale = getLocale()): string {
  const day = parseIsoDay(text)
  return day ? formatYmd(day, locale) : text
}

export function formatHourMinute(time: number, locale = getLocale()): string {
  const day = new Date(time)
  return clockDigits([day.getHours(), day.getMinutes()], locale, true)
}

/** For today the time, for yesterday and the future the day and time, otherwise the day. */
export function formatWhen(time: number, locale = getLocale(), now = serverNow()): string {
  const days = daysBetween(time, now)
  if (days === 0) return formatHourMinute(time, locale)
  return days === 1 || time > now ? `${formatDay(time, locale)} · ${formatHourMinute(time, locale)}` : formatDay(time, locale)
}
