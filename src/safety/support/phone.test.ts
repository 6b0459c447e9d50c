/*
 * Checks numbers in the region IR with Western and Persian digits, a foreign number with its
 * country code, and text without a valid number.
 */
import { expect, test } from 'vitest'
import { formatPhoneAsYouType, normalizePhone } from './phone'

test.each([
  ['0912 345 6789', '989123456789'],
  ['۰۹۱۲۳۴۵۶۷۸۹', '989123456789'],
  ['+1 (202) 555-0123', '12025550123'],
  ['0912', null],
  ['سلام', null],
])('%s is %s', (text, number) => expect(normalizePhone(text, 'IR')).toBe(number))

test('while typing', () => {
  expect(formatPhoneAsYouType('۰۹۱۲۳۴۵', 'IR')).toBe('0912 345')
  expect(formatPhoneAsYouType('الف', 'IR')).toBe('')
})
