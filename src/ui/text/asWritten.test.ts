/*
 * Checks that the first letter, past any digits, marks or emoji, decides the language, and that
 * empty text gets no attributes.
 */
import { expect, test } from 'vitest'
import { asWritten } from './asWritten'

test.each([
  ['سلام Sara', 'fa'],
  ['«12» Hello سلام', 'en'],
  ['۱۲ 😀', undefined],
])('%s is read out in the voice of its first letter', (text, lang) => {
  expect(asWritten(text)).toEqual({ dir: 'auto', lang })
})

test('an empty field runs as the page does', () => {
  expect(asWritten('')).toEqual({})
})
