/*
 * Checks the texts for moments and days in both languages, and thus in both calendars.
 */
import { expect, test } from 'vitest'
import { formatIsoDay, formatWhen } from './dates'

const now = new Date(2026, 11, 23, 14, 30).getTime()
// Calendar days count, not hours: 23:59 is less than 15 hours before `now`, but is yesterday.
test.each([
  [new Date(2026, 11, 23, 9, 5), '09:05', '۰۹:۰۵'],
  [new Date(2026, 11, 22, 23, 59), '22 December 2026 · 23:59', '۱ دی ۱۴۰۵ · ۲۳:۵۹'],
  [new Date(2026, 11, 21), '21 December 2026', '۳۰ آذر ۱۴۰۵'],
  [new Date(2026, 11, 24), '24 December 2026 · 00:00', '۳ دی ۱۴۰۵ · ۰۰:۰۰'],
])('%s', (time, en, fa) => {
  expect(formatWhen(time.getTime(), 'en', now)).toBe(en)
  expect(formatWhen(time.getTime(), 'fa', now)).toBe(fa)
})

// Without the zero in the month, the text isn't a day and comes back unchanged.
test.each([
  ['2026-08-25', '25 August 2026', '۳ شهریور ۱۴۰۵'],
  ['2026-8-25', '2026-8-25', '2026-8-25'],
  ['soon', 'soon', 'soon'],
])('the day %s', (text, en, fa) => {
  expect([formatIsoDay(text, 'en'), formatIsoDay(text, 'fa')]).toEqual([en, fa])
})
