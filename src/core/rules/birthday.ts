import { serverNow } from '#/core/clock/serverClock'
import type { Locale } from '#/core/i18n/locale'
import { type CalendarDate, gregorianToJalali, jalaliMonthLength } from '#/core/text/jalali'
import { todayIn } from '#/core/text/todayIn'
import { DAY } from '#/lib/time'

/** A day of the Gregorian year. Months count from 1. */
export interface Birthday {
  m: number
  d: number
}

export const BIRTHDAY_GRANT = { coins: 100, gems: 15 } as const

/** Whole days until the next birthday, 0 on the day itself. A birthday on 29 February falls on 1 March in other years. */
export function daysUntilBirthday({ m, d }: Birthday, now: Date | number = serverNow()): number {
  const day = new Date(now)
  const today = new Date(day.getFullYear(), day.getMonth(), day.getDate())
  let next = new Date(day.getFullYear(), m - 1, d)
  if (next < today) next = new Date(day.getFullYear() + 1, m - 1, d)
  // Rounded, because a day on which the clocks change is an hour longer or shorter.
  return Math.round((next.getTime() - today.getTime()) / DAY)
}

export const isBirthday = (birthday: Birthday, now?: Date | number): boolean => daysUntilBirthday(birthday, now) === 0

/**
 * Whether somebody has their birthday about now. Without the year, the exact day isn't known: Persians celebrate that of their own calendar,
 * which may be the day before or after.
 */
export const isBirthdayAboutNow = (birthday: Birthday, now = serverNow()): boolean => daysUntilBirthday(birthday, now - DAY) <= 2

/**
 * Whether somebody whose whole date of birth is known has their birthday. Persians celebrate the day of their own calendar, which is up to two
 * days before or after the Gregorian one. Returns the Gregorian year to which the birthday belongs, so that each has another, or null.
 */
export function birthdayYear(birth: CalendarDate, locale: Locale, now = serverNow()): number | null {
  if (locale === 'en') return isBirthday(birth, now) ? new Date(now).getFullYear() : null
  const [born, today] = [gregorianToJalali(birth), todayIn('jalali', new Date(now))]
  // In most years, Esfand has no 30th.
  const isToday = today.m === born.m && today.d === Math.min(born.d, jalaliMonthLength(today.y, born.m))
  return isToday ? birth.y + today.y - born.y : null
}
