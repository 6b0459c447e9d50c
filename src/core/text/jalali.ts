import { serverNow } from '#/core/clock/serverClock'
import { DAY } from '#/lib/time'

/** A day in the Gregorian or Jalali calendar. Months count from 1. */
export interface CalendarDate {
  y: number
  m: number
  d: number
}

export const JALALI_MONTHS_FA = [
  'فروردین',
  'اردیبهشت',
  'خرداد',
  'تیر',
  'مرداد',
  'شهریور',
  'مهر',
  'آبان',
  'آذر',
  'دی',
  'بهمن',
  'اسفند',
] as const
export const JALALI_MONTHS_LATIN = [
  'Farvardin',
  'Ordibehesht',
  'Khordad',
  'Tir',
  'Mordad',
  'Shahrivar',
  'Mehr',
  'Aban',
  'Azar',
  'Dey',
  'Bahman',
  'Esfand',
] as const
export const GREGORIAN_MONTHS_EN = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const

const { floor, min } = Math
const mod = (n: number, by: number) => n - by * floor(n / by)

/** There are 683 leap years in every 2,820 years. */
const isJalaliLeap = (y: number) => mod((y + 2346) * 683, 2820) < 683

export const jalaliMonthLength = (y: number, m: number): number => (m <= 6 ? 31 : m <= 11 || isJalaliLeap(y) ? 30 : 29)
/** Day 0 of the next month is the last day of this one. */
export const gregorianMonthLength = (y: number, m: number): number => new Date(Date.UTC(y, m, 0)).getUTCDate()

// Both calendars are converted through a day number, which counts from 1970. Why not jalaali-js: the conversion itself has only 25 lines.

/** The day number of 1 Farvardin in the year 1. */
const JALALI_EPOCH = Date.UTC(622, 2, 22) / DAY
/** Days from the epoch to the first day of a year. */
const daysBeforeYear = (y: number) => 365 * (y - 1) + floor((683 * (y + 2345)) / 2820) - 568
/** Days of a Jalali year before a month, which is counted from 0 here. Six months have 31 days, the others 30. */
const daysBeforeMonth = (month: number) => 30 * month + min(month, 6)

function jalaliToDayNumber({ y, m, d }: CalendarDate): number {
  const year = y + floor((m - 1) / 12)
  return JALALI_EPOCH + daysBeforeYear(year) + daysBeforeMonth(mod(m - 1, 12)) + d - 1
}

function dayNumberToJalali(day: number): CalendarDate {
  const days = day - JALALI_EPOCH
  let y = floor(days / 365.2422) + 1
  while (daysBeforeYear(y) > days) y--
  while (daysBeforeYear(y + 1) <= days) y++
  const rest = days - daysBeforeYear(y)
  const month = floor(rest < 186 ? rest / 31 : (rest - 6) / 30)
  return { y, m: month + 1, d: rest - daysBeforeMonth(month) + 1 }
}

const gregorianToDayNumber = ({ y, m, d }: CalendarDate): number => Date.UTC(y, m - 1, d) / DAY

function dayNumberToGregorian(day: number): CalendarDate {
  const date = new Date(day * DAY)
  return { y: date.getUTCFullYear(), m: date.getUTCMonth() + 1, d: date.getUTCDate() }
}

export const gregorianToJalali = (date: CalendarDate): CalendarDate => dayNumberToJalali(gregorianToDayNumber(date))
export const jalaliToGregorian = (date: CalendarDate): CalendarDate => dayNumberToGregorian(jalaliToDayNumber(date))

/** The age in whole years on the device's local day, from a Gregorian birth date. */
export function ageFrom(birth: CalendarDate, at: Date | number = serverNow()): number {
  const day = new Date(at)
  const months = day.getMonth() + 1 - birth.m
  const ahead = months < 0 || (months === 0 && day.getDate() < birth.d)
  return day.getFullYear() - birth.y - (ahead ? 1 : 0)
}
