import { serverNow } from './serverClock'

/** The phone's own day as year-month-day, without leading zeros. Everything that is counted by days uses `serverDayKey` instead. */
export function dayKey(time = serverNow()): string {
  const day = new Date(time)
  return `${day.getFullYear()}-${day.getMonth() + 1}-${day.getDate()}`
}

/** The local day with leading zeros: "2026-03-07". */
export function isoDay(time: Date | number = serverNow()): string {
  const day = new Date(time)
  const padTwoDigits = (value: number) => String(value).padStart(2, '0')
  return `${day.getFullYear()}-${padTwoDigits(day.getMonth() + 1)}-${padTwoDigits(day.getDate())}`
}
