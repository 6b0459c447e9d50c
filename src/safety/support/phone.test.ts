import { expect, test } from 'vitest'
import { countryByCode, countryList, formatPhoneAsYouType, normalizePhone } from './phone'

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

test('countries have names and are sorted in both languages', () => {
  const [fa, en] = [countryList('fa'), countryList('en')]
  expect(fa.map(({ code }) => code).sort()).toEqual(en.map(({ code }) => code).sort())
  expect(fa[0]).not.toEqual(en[0])
  expect(countryByCode('IR', 'fa')).toEqual({ code: 'IR', dial: '98', name: 'ایران', flag: '🇮🇷' })
  expect(countryByCode('ZZ', 'en')).toMatchObject({ code: 'ZZ', dial: '', name: 'ZZ' })
})
