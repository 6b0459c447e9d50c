import { expect, test } from 'vitest'
import { ageFrom, type CalendarDate, gregorianMonthLength, gregorianToJalali, jalaliMonthLength, jalaliToGregorian } from './jalali'

const date = (text: string): CalendarDate => {
  const [y, m, d] = text.split('/').map(Number)
  return { y: y!, m: m!, d: d! }
}

/** All days from the first year to the last one, both included. */
function* daysOf(first: number, last: number): Generator<[Date, CalendarDate]> {
  for (let at = Date.UTC(first, 0, 1); at < Date.UTC(last + 1, 0, 1); at += 86_400_000) {
    const day = new Date(at)
    yield [day, { y: day.getUTCFullYear(), m: day.getUTCMonth() + 1, d: day.getUTCDate() }]
  }
}

// In 2058, the two calendars differ for a year: the platform's follows the equinox, and this one a fixed rule.
test('each day from 1900 to 2057 has the same date as in the platform’s Persian calendar', () => {
  const platform = new Intl.DateTimeFormat('fa-IR-u-ca-persian-nu-latn', {
    timeZone: 'UTC',
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  })
  const wrong: string[] = []
  for (const [day, gregorian] of daysOf(1900, 2057)) {
    const { y, m, d } = gregorianToJalali(gregorian)
    if (`${y}/${m}/${d}` !== platform.format(day)) wrong.push(`${day.toISOString()} ${y}/${m}/${d}`)
  }
  expect(wrong).toEqual([])
})

test('each day from 1900 to 2100 can be converted to the Jalali calendar and back', () => {
  const lost = [...daysOf(1900, 2100)].filter(([, day]) => {
    const { y, m, d } = jalaliToGregorian(gregorianToJalali(day))
    return y !== day.y || m !== day.m || d !== day.d
  })
  expect(lost).toEqual([])
})

test('the length of a month depends on leap years', () => {
  expect([1399, 1403, 1404, 1407, 1408].map((year) => jalaliMonthLength(year, 12))).toEqual([30, 30, 29, 29, 30])
  expect([1, 6, 7, 11].map((month) => jalaliMonthLength(1404, month))).toEqual([31, 31, 30, 30])
  expect([1900, 2000, 2023, 2024].map((year) => gregorianMonthLength(year, 2))).toEqual([28, 29, 28, 29])
})

test.each([
  ['1/1/1', '622/3/22'],
  ['1404/7/31', '2025/10/23'],
  ['1404/13/1', '2026/3/21'],
])('Jalali %s is %s, and surplus days and months are carried over', (jalali, gregorian) =>
  expect(jalaliToGregorian(date(jalali))).toEqual(date(gregorian)),
)

test.each([
  ['2000/5/20', new Date(2024, 4, 19), 23],
  ['2000/5/20', new Date(2024, 4, 20), 24],
  ['2000/2/29', new Date(2023, 1, 28), 22],
  ['2000/2/29', new Date(2023, 2, 1), 23],
])('someone born on %s is on %s %i years old', (birth, at, age) => expect(ageFrom(date(birth), at)).toBe(age))
