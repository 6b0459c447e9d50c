import { serverNow } from '#/core/clock/serverClock'
import { DAY } from '#/lib/time'

/** A day of the Gregorian year. Months count from 1. */
export interface Birthday {
  m: number
  d: number
}

export const BIRTHDAY_GRANT = { coins: 100, gems: 15 } as const

/** A birthday is soon if it is at most this many days away. */
export const SOON_DAYS = 7

/** Whole days until the next birthday, 0 on the day itself. A birthday on 29 February falls on 1 March in other years. */
export function daysUntilBirthday({ m, d }: Birthday, now: Date | number = serverNow()): number {
  const day = new Date(now)
  const today = new Date(day.getFullYear(), day.getMonth(), day.getDate())
  let next = new Date(day.getFullYear(), m - 1, d)
  if (next < today) next = new Date(day.getFullYear() + 1, m - 1, d)
  // Rounded, because a day on which the clocks change is an hour longer or shorter.
  return Math.round((next.getTime() - today.getTime()) / DAY)
}

export function birthdayWhen(birthday: Birthday, now?: Date | number): 'today' | 'tomorrow' | 'soon' | null {
  const days = daysUntilBirthday(birthday, now)
  if (days > SOON_DAYS) return null
  return days === 0 ? 'today' : days === 1 ? 'tomorrow' : 'soon'
}

export const isBirthday = (birthday: Birthday, now?: Date | number): boolean => daysUntilBirthday(birthday, now) === 0
