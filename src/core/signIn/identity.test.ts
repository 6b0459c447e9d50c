/*
 * Checks how much of an address or number stays readable once masked, and which typed addresses
 * normalise to what form, with null for a refused one.
 */
import { getCountries, getCountryCallingCode } from 'libphonenumber-js'
import { expect, test } from 'vitest'
import { maskIdentity } from './identity'
import { normalizeEmail } from './typedIdentity'

// For 3546123456 the code is 354, and the remaining 6123456 has seven digits, so two are shown in
// front. Ten remaining digits, as after 98, show three.
test.each([
  ['email', 'sara.k@mail.example.com', 'sa•••@mail.example.com'],
  ['email', 'a@b.co', 'a•••@b.co'],
  ['phone', '989123456789', '+98 912•••6789'],
  ['phone', '12025550123', '+1 202•••0123'],
  ['phone', '3546123456', '+354 61•••3456'],
] as const)('%s %s is shown as %s', (channel, value, masked) => {
  expect(maskIdentity({ channel, value })).toBe(masked)
})

test('every country’s calling code is recognised without the numbering plans', () => {
  for (const country of getCountries()) {
    const code = getCountryCallingCode(country)
    expect(maskIdentity({ channel: 'phone', value: `${code}12345678` })).toBe(`+${code} 123•••5678`)
  }
})

test.each([
  [' Sara@Example.COM ', 'sara@example.com'],
  ['\u200esara۲۰@exam\u200cple.com. ', 'sara20@example.com'],
  ['a@b', null],
  ['a@b.c', null],
  ['a b@c.de', null],
  ['a@b@c.de', null],
  ['سارا@example.com', null],
])('address %j is %j', (text, address) => expect(normalizeEmail(text)).toBe(address))
