/*
 * Checks the pieces for each unit, including Persian text that falls back from letters to words.
 */
import { expect, test } from 'vitest'
import { splitText } from './splitText'

test.each([
  ['a new  sky', 'word', ['a ', 'new  ', 'sky']],
  ['sky', 'char', ['s', 'k', 'y']],
  ['یک آسمان', 'char', ['یک ', 'آسمان']],
  ['one\n\ntwo', 'line', ['one', 'two']],
] as const)('splits %j by %s', (text, per, pieces) => {
  expect(splitText(text, per).pieces).toEqual(pieces)
})
