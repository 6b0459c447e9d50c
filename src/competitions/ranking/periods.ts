import { serverDayStart, serverIsoDay, serverWeekStart } from '#/core/clock/serverDay'
import { formatDigits } from '#/core/i18n/format'
import { getLocale, type Locale } from '#/core/i18n/locale'
import { parseIsoDay } from '#/core/text/dates'
import { gregorianToJalali, JALALI_MONTHS_FA, JALALI_MONTHS_LATIN, jalaliToGregorian } from '#/core/text/jalali'
import { DAY } from '#/lib/time'
import type { RankPeriod } from '../rankingBoard'

export const RANK_PERIODS: readonly RankPeriod[] = ['week', 'month', 'all']

export const rankWeekStart = serverWeekStart

interface JalaliMonth {
  y: number
  m: number
}

const jalaliDay = (time: number) => gregorianToJalali(parseIsoDay(serverIsoDay(time))!)

export function jalaliMonthOf(time: number): JalaliMonth {
  const { y, m } = jalaliDay(time)
  return { y, m }
}

export function jalaliMonthStart({ y, m }: JalaliMonth): number {
  const day = jalaliToGregorian({ y, m, d: 1 })
  return serverDayStart(Date.UTC(day.y, day.m - 1, day.d))
}

/** Adds a number of months, which may be negative. */
export function shiftMonth({ y, m }: JalaliMonth, by: number): JalaliMonth {
  const months = 12 * y + m - 1 + by
  return { y: Math.floor(months / 12), m: (((months % 12) + 12) % 12) + 1 }
}

export const monthKey = ({ y, m }: JalaliMonth): string => `m:${y}-${m}`

/** The key of the period that contains a time. */
export function periodKey(period: RankPeriod, time: number): string {
  if (period === 'all') return 'all'
  return period === 'month' ? monthKey(jalaliMonthOf(time)) : `w:${rankWeekStart(time)}`
}

export const samePeriod = (period: RankPeriod, a: number, b: number): boolean => periodKey(period, a) === periodKey(period, b)

/** Null for the all-time period. */
export function periodEnd(period: RankPeriod, time: number): number | null {
  if (period === 'all') return null
  return period === 'month' ? jalaliMonthStart(shiftMonth(jalaliMonthOf(time), 1)) : rankWeekStart(time) + 7 * DAY
}

/** Periods that end, and appear in the prize history. */
export type EndingPeriod = Exclude<RankPeriod, 'all'>

export const periodStart = (period: EndingPeriod, time: number): number =>
  period === 'month' ? jalaliMonthStart(jalaliMonthOf(time)) : rankWeekStart(time)

/** The start of the period that is `back` periods before the current one. */
export const pastPeriodTime = (period: EndingPeriod, now: number, back: number): number =>
  period === 'month' ? jalaliMonthStart(shiftMonth(jalaliMonthOf(now), -back)) : rankWeekStart(now) - 7 * DAY * back

/** The server's name for a past period. A week is named after the date on which it began. */
export const serverPeriodKey = (period: EndingPeriod, start: number): string =>
  period === 'month' ? periodKey(period, start) : `w:${serverIsoDay(start)}`

/** The type of a past period, by the server's key such as `w:2026-12-26` or `m:1405-10`. */
export const endedPeriod = (name: string | null): EndingPeriod | null =>
  name?.startsWith('w:') ? 'week' : name?.startsWith('m:') ? 'month' : null

const monthName = (m: number, locale: Locale) => (locale === 'fa' ? JALALI_MONTHS_FA : JALALI_MONTHS_LATIN)[m - 1]!

/** "دی ۱۴۰۵", "Dey 1405". */
export const monthLabel = ({ y, m }: JalaliMonth, locale = getLocale()): string => `${monthName(m, locale)} ${formatDigits(y, locale)}`

/** "۵ تا ۱۱ دی", "5–11 Dey"; over two months "۲۸ آذر تا ۴ دی", "28 Azar – 4 Dey". */
function weekLabel(start: number, locale: Locale): string {
  const [from, to] = [jalaliDay(start), jalaliDay(start + 6 * DAY)]
  const formatDay = ({ d }: { d: number }) => formatDigits(d, locale)
  const last = `${formatDay(to)} ${monthName(to.m, locale)}`
  if (from.m === to.m) return locale === 'fa' ? `${formatDay(from)} تا ${last}` : `${formatDay(from)}–${last}`
  return `${formatDay(from)} ${monthName(from.m, locale)} ${locale === 'fa' ? 'تا' : '–'} ${last}`
}

export const periodLabel = (period: EndingPeriod, start: number, locale = getLocale()): string =>
  period === 'month' ? monthLabel(jalaliMonthOf(start), locale) : weekLabel(start, locale)
