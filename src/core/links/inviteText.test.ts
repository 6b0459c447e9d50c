/*
 * Checks that `parseInvite` finds codes in bare text, links and longer messages, but takes none
 * from other text with a slash: `and/or` isn't ANDOR.
 */
import { expect, test } from 'vitest'
import { parseInvite } from './inviteText'

test.each([
  ['sara7', 'SARA7'],
  ['https://kivora.app/i/SARA7', 'SARA7'],
  ['kivora.app/i/sara7?x=1', 'SARA7'],
  ['بیا کیورا! https://kivora.app/fa/invite/SARA7\nمنتظرم', 'SARA7'],
  ['https://elsewhere.example/i/SARA7', null],
  ['https://kivora.app/u/sara', null],
  ['and/or', null],
] as [string, string | null][])('the code in %s is %s', (text, code) => {
  expect(parseInvite(text)).toBe(code)
})
