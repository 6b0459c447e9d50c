import { DAY, HOUR } from '#/lib/time'
import { serverNow } from './serverClock'

/** The server's days begin at midnight in Tehran, wherever the phone is. Iran has no daylight saving time. */
const AHEAD_OF_UTC_MS = 3.5 * HOUR
/** 1 January 1970 was a Thursday, and weeks begin on Saturday. */
const FIRST_WEEKDAY = 5

const dayNumber = (time: number) => Math.floor((time + AHEAD_OF_UTC_MS) / DAY)
const startOf = (day: number) => day * DAY - AHEAD_OF_UTC_MS

/** The start of the server's day that contains a time. */
export const serverDayStart = (time = serverNow()): number => startOf(dayNumber(time))

/** The start of the server's week that contains a time. */
export function serverWeekStart(time = serverNow()): number {
  const day = dayNumber(time)
  return startOf(day - ((day + FIRST_WEEKDAY) % 7))
}

/** The date of the server's day that contains a time, such as "2026-03-07". */
export const serverIsoDay = (time = serverNow()): string => new Date(time + AHEAD_OF_UTC_MS).toISOString().slice(0, 10)

/** The same date without leading zeros, such as "2026-3-7". */
export const serverDayKey = (time = serverNow()): string => serverIsoDay(time).replaceAll('-0', '-')
