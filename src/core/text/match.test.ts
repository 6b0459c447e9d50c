import { describe, expect, it, test } from 'vitest'
import { bestFieldScore, includesFolded, matchRange, matchScore, searchTokens } from './match'
import { normalizeText } from './normalize'

test.each([
  ['Qom', 'qom', 100],
  ['Tehran', 'teh', 72],
  ['Bandar Abbas', 'abbas', 56],
  ['Khorramshahr', 'shahr', 34],
  ['Gowg Tappeh', 'gowgtappeh', 20],
  ['خرم‌آباد', 'خرماباد', 20],
  ['Shiraz', 'x', 0],
  ['Shiraz', '', 0],
  [null, 'x', 0],
])('%s matches «%s» with a score of %i', (text, token, score) => expect(bestFieldScore([[text, 1]], token)).toBe(score))

test.each([
  ['علی رضا کاظمی', 'علیرضا', true],
  ['علیرضا کاظمی', 'علی رضا', true],
  ['سلام، می‌رویم خانه', 'میرویم', true],
  ['كيميا', 'کیمیا', true],
  ['Look at the art', 'heart', false],
  ['Look at the art', 'theart', true],
  ['سلام', 'خداحافظ', false],
])('«%s» contains «%s»: %s', (text, query, holds) => expect(includesFolded(normalizeText(text), normalizeText(query))).toBe(holds))

test('a match counts by the weight of its field, and all words must match', () => {
  const fields = [
    ['Shiraz', 1],
    ['Fars', 0.6],
  ] as const
  expect(bestFieldScore(fields, 'fars')).toBe(60)
  expect(matchScore(fields, ['shi', 'fa'])).toBeCloseTo(115.2)
  expect(matchScore(fields, ['shi', 'x'])).toBe(0)
  expect(matchScore(fields, [])).toBe(0)
})

test('a query is split into words in unified spelling, without # and @', () => {
  expect(searchTokens(' ##Tehran  @كرج ۱۲ ')).toEqual(['tehran', 'کرج', '12'])
  expect(searchTokens('# @ ##')).toEqual([])
})

describe('the range to mark', () => {
  it.each([
    ['Bandar Abbas', 'ABB', 'Abb'],
    ['شهرِ كَرَج', 'کرج', 'كَرَج'],
    ['کافهٔ می‌رویم', 'می رو', 'می‌رو'],
  ])('in «%s» for «%s» is «%s»', (text, query, marked) => {
    const [start, end] = matchRange(text, query)!
    expect(text.slice(start, end)).toBe(marked)
  })
  it.each([
    ['Tehran', '  '],
    ['Tehran', 'shiraz'],
    ['', 'x'],
  ])('in «%s» for «%s» is none', (text, query) => expect(matchRange(text, query)).toBeNull())
})
