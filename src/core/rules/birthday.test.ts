import { expect, test } from 'vitest'
import { birthdayWhen, daysUntilBirthday, isBirthday } from './birthday'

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
