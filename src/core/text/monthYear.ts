import { localizeDigits } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { GREGORIAN_MONTHS_EN, gregorianToJalali, JALALI_MONTHS_FA } from './jalali'

/** Formats the month and year: "دی ۱۴۰۵", "December 2026". */
export function formatMonthYear(time: number, locale = getLocale()): string {
  const day = new Date(time)
  const date = { y: day.getFullYear(), m: day.getMonth() + 1, d: day.getDate() }
  if (locale === 'en') return `${GREGORIAN_MONTHS_EN[date.m - 1]} ${date.y}`
  const { y, m } = gregorianToJalali(date)
  return localizeDigits(`${JALALI_MONTHS_FA[m - 1]} ${y}`, locale)
}
