import { serverNow } from '#/core/clock/serverClock'
import { type CalendarDate, gregorianToJalali } from './jalali'

/** Today's date on the phone, in either calendar. */
export function todayIn(calendar: 'jalali' | 'gregorian', now = new Date(serverNow())): CalendarDate {
  const today = { y: now.getFullYear(), m: now.getMonth() + 1, d: now.getDate() }
  return calendar === 'jalali' ? gregorianToJalali(today) : today
}
