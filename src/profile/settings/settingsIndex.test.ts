/*
 * Checks the search against the real index and the real translations in Persian and English. A
 * table fixes which setting comes first for typical queries, a sweep over all keywords finds those
 * that lead nowhere, and the last test covers words without a match and the limit of results.
 */
import { expect, test } from 'vitest'
import { type TextKey, translate } from '#/core/i18n/translate'
import { SETTINGS_INDEX, searchSettings } from './settingsIndex'

/**
 * Returns the ids in the order of the results, so index 0 is the best match.
 */
const find = (locale: 'fa' | 'en', query: string) => searchSettings(query, (key) => translate(locale, key)).map(({ id }) => id)

test.each([
  ['fa', 'ویبره', 'haptics'],
  ['fa', 'دارک مود', 'theme'],
  ['fa', 'لست سین', 'showOnline'],
  ['fa', 'دیلیت اکانت', 'delete'],
  ['fa', 'نوتیف', 'notif'],
  ['fa', 'هنگ', 'motion'],
  ['fa', 'آنبلاک', 'blocked'],
  // Letters of an Arabic keyboard, and a zero-width non-joiner.
  ['fa', 'كيف پول', 'wallet'],
  ['fa', 'بی‌صدا', 'sound'],
  ['fa', 'رمز', 'password'],
  ['fa', 'پسورد', 'password'],
  ['fa', 'دستگاه', 'devices'],
  ['fa', 'دو مرحله‌ای', 'totp'],
  ['fa', 'دومرحله‌ای', 'totp'],
  ['fa', 'English', 'lang'],
  ['fa', 'شهر', 'showCity'],
  ['fa', 'موقعیت', 'showCity'],
  ['fa', 'عکس پروفایل', 'profile'],
  ['fa', 'بیو', 'profile'],
  ['fa', 'لوکیشن', 'showCity'],
  ['fa', 'کد تخفیف', 'wallet'],
  ['en', 'dark mode', 'theme'],
  ['en', 'vibrate', 'haptics'],
  ['en', 'log out', 'account'],
  ['en', 'incognito', 'invisible'],
  ['en', 'cache', 'clearCache'],
  ['en', 'WALLET', 'wallet'],
  ['en', 'city', 'showCity'],
  ['en', 'location', 'showCity'],
  ['en', 'فارسی', 'lang'],
] as const)('%s: “%s” finds %s first', (locale, query, id) => {
  expect(find(locale, query)[0]).toBe(id)
})

test('each keyword finds its setting', () => {
  // Collects failures as "id: word" instead of stopping at the first, so one run names all lost
  // keywords. The limit is raised to 40, because a common word may match more than the default of
  // eight settings.
  const lost = (['fa', 'en'] as const).flatMap((locale) => {
    const t = (key: TextKey) => translate(locale, key)
    return SETTINGS_INDEX.flatMap(({ id, hits }) =>
      t(hits)
        .split(' ')
        .filter((word) => !searchSettings(word, t, 40).some((entry) => entry.id === id))
        .map((word) => `${id}: ${word}`),
    )
  })
  expect(lost).toEqual([])
})

test('a word without a match lowers the score of a setting but doesn’t hide it', () => {
  expect(find('en', 'vibration xyzzy')).toEqual(['haptics'])
  expect(find('en', 'xyzzy')).toEqual([])
  expect(find('en', '# @')).toEqual([])
  // More than eight settings match, so this shows the default limit.
  expect(find('en', 'settings a')).toHaveLength(8)
})
