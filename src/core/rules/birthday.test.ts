import { expect, test } from 'vitest'
import { birthdayWhen, birthdayYear, daysUntilBirthday, isBirthday } from './birthday'

const evening = new Date(2025, 11, 28, 23, 30)

test.each([
  [{ m: 12, d: 28 }, 0, 'today'],
  [{ m: 12, d: 29 }, 1, 'tomorrow'],
  [{ m: 1, d: 4 }, 7, 'soon'],
  [{ m: 1, d: 5 }, 8, null],
  [{ m: 12, d: 27 }, 364, null],
])('on the evening of 28 December, a birthday on %o is %i days away', (birthday, days, when) => {
  expect(daysUntilBirthday(birthday, evening)).toBe(days)
  expect(birthdayWhen(birthday, evening)).toBe(when)
})

test('a birthday on 29 February falls on 1 March in other years', () =>
  expect(isBirthday({ m: 2, d: 29 }, new Date(2025, 2, 1))).toBe(true))

test.each([
  ['1 Farvardin 1375, a year later', [1996, 3, 20], [2026, 3, 21], 2026],
  ['the Gregorian day, which is another one', [1996, 3, 20], [2026, 3, 20], null],
  ['30 Esfand in a year without it', [1997, 3, 20], [2026, 3, 20], 2026],
  ['11 Dey, which has moved past the turn of the Gregorian year', [1996, 12, 31], [2026, 1, 1], 2025],
] as const)('a Persian’s birthday on %s', (_, [y, m, d], [year, month, day], belongsTo) => {
  expect(birthdayYear({ y, m, d }, 'fa', new Date(year, month - 1, day, 12).getTime())).toBe(belongsTo)
})
