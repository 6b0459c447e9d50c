/*
 * Checks how texts are filled in, how numbers are written and how a change of language is
 * announced. Translation and formatting get their language as an argument, so those tests don't
 * depend on the current one. Only the last test changes the shared locale, and it ends in Persian.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { formatCount, formatDigits, formatList, formatNum, formatPercent, localizeDigits } from './format'
import { getLocale, setLocale, subscribeLocale } from './locale'
import { builtKey, translate } from './translate'

test('placeholders are filled, a missing value leaves its placeholder, and a built key may have no text', () => {
  expect(translate('en', 'common.people', { n: 3 })).toBe('3 people')
  expect(translate('en', 'common.people')).toBe('{n} people')
  // A sign or invisible direction marks around the 1 must not hide that it is singular.
  for (const n of ['1', '+1', '\u20681\u2069', '\u2066+1\u2069']) expect(translate('en', 'common.people', { n })).toBe(`${n} person`)
  // Each of these contains a 1 but isn't one, so looking for the digit alone would fail.
  for (const n of ['11', '1K', '−1', '\u206821\u2069']) expect(translate('en', 'common.people', { n })).toBe(`${n} people`)
  expect(['۱', '۱۱'].map((n) => translate('fa', 'people.likes.lead', { n }))).toEqual([
    '۱ نفر شما را لایک کرده است',
    '۱۱ نفر شما را لایک کرده‌اند',
  ])
  // As a replacement string, `$&` would insert the matched placeholder again; the value has to
  // appear literally.
  expect(translate('en', 'common.people', { n: '$&' })).toBe('$& people')
  expect([1, 2].map((n) => translate('en', 'wallet.unit.gem', { n }))).toEqual(['gem', 'gems'])
  // The isolating marks keep the final dot of a Latin name in its place within right-to-left text.
  expect(translate('fa', 'ludo.waitingTurn', { name: 'Omid S.' })).toBe('نوبت \u2068Omid S.\u2069')
  expect(translate('fa', builtKey('promote.blocked.never_heard'), { n: 1 })).toBeUndefined()
})

test('if the phone’s date is earlier than the build, texts about the connection say so', () => {
  onTestFinished(() => void vi.unstubAllEnvs())
  const text = translate('en', 'failure.offline')
  // Built a millisecond ago, so the phone's clock is plausible. Below, the build lies a minute
  // ahead of it.
  vi.stubEnv('VITE_BUILT_AT', String(Date.now() - 1))
  expect(translate('en', 'failure.offline')).toBe(text)
  vi.stubEnv('VITE_BUILT_AT', String(Date.now() + 60_000))
  expect(translate('en', 'failure.offline')).toBe(translate('en', 'auth.error.date'))
})

test('numbers are formatted for the language', () => {
  expect([formatNum(1234567.891, 'en'), formatNum(1234, 'fa')]).toEqual(['1,234,567.891', '۱٬۲۳۴'])
  // Only 0 to 9 are replaced, so the ۲ that is already Persian stays.
  expect([formatDigits(1405, 'fa'), localizeDigits('a1۲3', 'fa'), localizeDigits('a1', 'en')]).toEqual(['۱۴۰۵', 'a۱۲۳', 'a1'])
  // 9999 is just below the limit of 10,000 and stays whole.
  expect([formatCount(9999, 'en'), formatCount(12_345, 'en')]).toEqual(['9,999', '12.3K'])
  expect([formatPercent(33.333, 'en'), formatPercent(33.333, 'en', 1)]).toEqual(['33%', '33.3%'])
  expect([formatList(['الف', '', null, 'ب'], 'fa'), formatList([], 'en')]).toEqual(['الف، ب', ''])
})

test('listeners are called once when the language changes, and not when it stays the same', () => {
  const listener = vi.fn()
  const stop = subscribeLocale(listener)
  // Listeners are kept in a set, so the second subscription adds nothing, and one `stop` removes
  // both.
  subscribeLocale(listener)
  setLocale(getLocale())
  expect(listener).not.toHaveBeenCalled()
  setLocale('en')
  expect(listener).toHaveBeenCalledTimes(1)
  stop()
  setLocale('fa')
  expect(listener).toHaveBeenCalledTimes(1)
})
