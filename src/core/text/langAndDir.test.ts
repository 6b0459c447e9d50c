import { expect, test } from 'vitest'
import { langAndDir } from './langAndDir'

test.each([
  ['سلام Sara', 'fa'],
  ['«12» Hello سلام', 'en'],
  ['@sara سلام', 'fa'],
  ['۱۲ 😀', undefined],
])('%s is read aloud in the language of its first letter', (text, lang) => {
  expect(langAndDir(text)).toEqual({ dir: 'auto', lang })
})

test('an empty field has the text direction of the page', () => {
  expect(langAndDir('')).toEqual({})
})
