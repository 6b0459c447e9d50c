/*
 * Checks the two FAQ searches and the phone field of the sponsor form. The first test uses a tiny
 * set of made-up texts, so its results don't depend on the translations. The later FAQ tests run
 * on the real entries and translations, so rewording a question or its keywords can break them.
 */
import { expect, test } from 'vitest'
import type { Translate } from '#/core/i18n/hooks'
import { builtKey, type TextKey, translate } from '#/core/i18n/translate'
import { FAQ, findFaqAnswer } from './faqEntries'
import { filterFaq } from './filterFaq'
import { normalizePitchPhone } from './sponsorship'

const texts: Record<string, string> = {
  q1: 'چطور سکه بگیرم؟',
  h1: 'پول رایگان',
  a1: 'با بازی و مأموریت.',
  q2: 'حسابم را چطور حذف کنم؟',
  h2: 'پاک کردن اکانت',
  a2: 'از تنظیمات.',
}
const t = ((key: string) => texts[key]) as Translate
/**
 * The entry "1" gets the keys `q1`, `h1` and `a1`, which `t` looks up in `texts`.
 */
const entries = ['1', '2'].map((n) => ({ n, q: builtKey(`q${n}`), hits: builtKey(`h${n}`), a: builtKey(`a${n}`) }))
const found = (query: string) => filterFaq(entries, query, t).map(({ n }) => n)

test('questions are found by any word of the question, the answer or the keywords', () => {
  // The query has an Arabic kaf where the text has a Persian one, so both must be folded to the
  // same letter.
  expect(found('سكه')).toEqual(['1'])
  expect(found('اکانت')).toEqual(['2'])
  expect(found('مأموریت حذف')).toEqual(['1', '2'])
  // Without any searchable word, the list stays whole.
  expect(found('#@')).toEqual(['1', '2'])
  // Here there is a word, but every score is 0, so nothing is left.
  expect(found('کوهنوردی')).toEqual([])
})

test('a whole question finds only the entries that share more than small words with it', () => {
  const persian = ((key: TextKey) => translate('fa', key)) as Translate
  const ids = (query: string) => filterFaq(FAQ, query, persian).map(({ id }) => id)
  expect(ids('چرا دیگر نمی‌توانم پیام بدهم')).toEqual(['messageLimit'])
  expect(ids('طلایی').length).toBeGreaterThan(3)
  const english = ((key: TextKey) => translate('en', key)) as Translate
  expect(filterFaq(FAQ, 'I was hacked', english).map(({ id }) => id)).toEqual(['stolen'])
})

test.each([
  [' +۴۹ (۳۰) 12-34', '+49301234'],
  ['۰۹۱۲۳۴۵۶۷۸۹', '0912 345 6789'],
])('a phone number typed as %s', (typed, shown) => {
  expect(normalizePitchPhone(typed)).toBe(shown)
})

test.each([
  ['چطور سکه بگیرم', 'gems'],
  ['پولم برنگشت', 'refund'],
  ['اکانت دیلیت', 'delete'],
  ['گوشیم دزدیده شده', 'stolen'],
  ['بهم توهین کردن', 'harass'],
  ['نمیتونم وارد حسابم بشم', 'number'],
  ['حسابم پاک شده', 'delete'],
  ['  # ', null],
])('“%s” is answered by %s', (question, id) => {
  const persian = ((key: TextKey) => translate('fa', key)) as Translate
  // "  # " has no words, so each score is 0 / 0, which is NaN and never greater than `most`. The
  // result stays null.
  expect(findFaqAnswer(question, persian)?.id ?? null).toBe(id)
})
