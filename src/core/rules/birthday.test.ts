/*
 * Pins down the edges of birthday arithmetic: the turn of the year, leap days, and Persian dates
 * that drift against Gregorian ones.
 */
import { expect, test } from 'vitest'
import { birthdayYear, daysUntilBirthday, isBirthday, isBirthdayAboutNow } from './birthday'

const evening = new Date(2025, 11, 28, 23, 30)

// The window is counted from the day before: from 27 December, the 29th is 2 days away and passes,
// the 30th is 3 and fails.
test.each([
  [{ m: 12, d: 26 }, 363, false],
  [{ m: 12, d: 27 }, 364, true],
  [{ m: 12, d: 28 }, 0, true],
  [{ m: 12, d: 29 }, 1, true],
  [{ m: 12, d: 30 }, 2, false],
])('on the evening of 28 December, a birthday on %o is %i days away', (birthday, days, isAboutNow) => {
  expect(daysUntilBirthday(birthday, evening)).toBe(days)
  expect(isBirthdayAboutNow(birthday, evening.getTime())).toBe(isAboutNow)
})

test('a birthday on 29 February falls on 1 March in other years', () =>
  expect(isBirthday({ m: 2, d: 29 }, new Date(2025, 2, 1))).toBe(true))

// The last row is 11 Dey 1375, celebrated in 1404: 1996 + 1404 - 1375 gives 2025, although the
// Gregorian date is already in 2026.
test.each([
  ['1 Farvardin 1375, a year later', [1996, 3, 20], [2026, 3, 21], 2026],
  ['the Gregorian day, which is another one', [1996, 3, 20], [2026, 3, 20], null],
  ['30 Esfand in a year without it', [1997, 3, 20], [2026, 3, 20], 2026],
  ['11 Dey, which has moved past the turn of the Gregorian year', [1996, 12, 31], [2026, 1, 1], 2025],
] as const)('a Persian’s birthday on %s', (_, [y, m, d], [year, month, day], belongsTo) => {
  expect(birthdayYear({ y, m, d }, 'fa', new Date(year, month - 1, day, 12).getTime())).toBe(belongsTo)
})
