import { DAY, HOUR } from '#/lib/time'
import { serverNow } from './serverClock'

/** The server's days begin at midnight in Tehran, wherever the phone is. Iran has no summer time. */
const AHEAD_OF_UTC_MS = 3.5 * HOUR
/** 1 January 1970 was a Thursday, and weeks begin on a Saturday. */
const FIRST_WEEKDAY = 5

const dayNumber = (time: number) => Math.floor((time + AHEAD_OF_UTC_MS) / DAY)
const startOf = (day: number) => day * DAY - AHEAD_OF_UTC_MS

/** When the server's day that holds a time began. */
export const serverDayStart = (time = serverNow()): number => startOf(dayNumber(time))

/** When the server's week that holds a time began. */
export function serverWeekStart(time = serverNow()): number {
  const day = dayNumber(time)
  return startOf(day - ((day + FIRST_WEEKDAY) % 7))
}

/** The date of the server's day that holds a time: "2026-03-07". */
export const serverIsoDay = (time = serverNow()): string => new Date(time + AHEAD_OF_UTC_MS).toISOString().slice(0, 10)

/** The same without leading zeros: "2026-3-7". */
export const serverDayKey = (time = serverNow()): string => serverIsoDay(time).replaceAll('-0', '-')
