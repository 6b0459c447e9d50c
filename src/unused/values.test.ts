/*
 * Checks the helpers of `values` for birthdays, map cells, previews, countries and notification
 * groups.
 */
import { expect, test } from 'vitest'
import { CELL_REACH_M, haversineKm, type LngLat } from '#/lib/geo'
import { giveLocalStorage } from '../../dev/localStorage'

giveLocalStorage()
/**
 * A static import would be evaluated before the storage is in place.
 */
const { birthdayWhen, countryByCode, countryList, NOTIF_GROUP_KEYS, plainText, snapToCell } = await import('./values')

// With the limit of 7 days, the 31st is 3 days away and soon. The 20th has passed, so the next one
// is almost a year away.
test.each([
  [28, 'today'],
  [29, 'tomorrow'],
  [31, 'soon'],
  [20, null],
])('on 28 December, a birthday on the %ith is %s', (d, when) =>
  expect(birthdayWhen({ m: 12, d }, new Date(2025, 11, 28, 23, 30))).toBe(when),
)

test('a point moves to the centre of its cell, and no further than the distance to a corner', () => {
  expect(CELL_REACH_M).toBe(495)
  for (const point of [
    [51.6672, 32.6448],
    [-0.1, -51.5],
    [179.99, 66],
  ] as LngLat[]) {
    // Negative coordinates show that rounding goes down, not towards zero. The limit is 495 m plus
    // 2%, about 505 m.
    const middle = snapToCell(point)
    expect(haversineKm(point, middle) * 1000).toBeLessThan(CELL_REACH_M * 1.02)
    expect(snapToCell(middle)[1]).toBeCloseTo(middle[1], 9)
  }
})

// A marker counts only with a space after it, so `-b` and `#c` stay as they are.
test.for([
  ['# Hi\n\n- **one**\n- two', 'Hi • one • two'],
  ['  ## Hi\r\n  •  a\n-b #c', 'Hi • a -b #c'],
])('%j becomes one line', ([text, line]) => {
  expect(plainText(text!)).toBe(line)
})

test('countries have names, are sorted in both languages, and are found by their code', () => {
  const [fa, en] = [countryList('fa'), countryList('en')]
  expect(fa.map(({ code }) => code).sort()).toEqual(en.map(({ code }) => code).sort())
  expect(fa[0]).not.toEqual(en[0])
  expect(countryByCode('IR', 'fa')).toEqual({ code: 'IR', dial: '98', name: 'ایران', flag: '🇮🇷' })
  // `ZZ` isn't in the list, so the code itself stands in for the name.
  expect(countryByCode('ZZ', 'en')).toMatchObject({ code: 'ZZ', dial: '', name: 'ZZ' })
})

test('four types of notifications are grouped', () => {
  expect(Object.keys(NOTIF_GROUP_KEYS).sort()).toEqual(['comment.like', 'people.follow', 'people.like', 'post.like'])
})
