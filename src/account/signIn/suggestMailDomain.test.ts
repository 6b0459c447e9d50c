/*
 * Checks the suggestion for mistyped, correct and incomplete addresses, and the edit distance on
 * its own, including where its bound cuts it short.
 */
import { expect, test } from 'vitest'
import { editDistance, suggestMailDomain } from './suggestMailDomain'

test.each([
  ['Sara@GMIAL.com ', 'sara@gmail.com', 'two letters swapped'],
  ['sara@gmal.co', 'sara@gmail.com', 'two letters missing from a long domain'],
  ['sara@liev.com', 'sara@live.com', 'two letters swapped in a short domain'],
  ['sara@liv.co', null, 'too many mistakes for a short domain'],
  ['sara@mmail.com', 'sara@mail.com', 'only domains with the same first letter are suggested, however close others are'],
  ['sara@ymil.com', 'sara@ymail.com', 'the closest of several domains'],
  ['a@b@gmai.com', 'a@b@gmail.com', 'the last @ counts'],
  ['sara@gmail.com', null, 'a known domain'],
  ['sara@gmail', null, 'no dot'],
  ['sara@gmail.', null, 'the domain isn’t complete yet'],
  ['@gmial.com', null, 'nobody'],
  ['sara@', null, 'nowhere'],
  ['sara', null, 'no address'],
] as [string, string | null, string][])('%s suggests %s: %s', (typed, offered) => {
  expect(suggestMailDomain(typed)).toBe(offered)
})

// From `ca` to `abc` it is 3, not 2, because two swapped letters can't be edited again by an
// insertion between them. The last two rows exceed their bound and give `bound + 1`: 1 + 1 and 2 +
// 1.
test.each([
  ['', 'ab', 2, 2],
  ['abc', 'acb', 2, 1],
  ['ca', 'abc', 3, 3],
  ['abcd', 'dcba', 1, 2],
  ['a', 'abcd', 2, 3],
])('the distance from "%s" to "%s", limited to %i, is %i', (a, b, bound, distance) => {
  expect(editDistance(a, b, bound)).toBe(distance)
})
