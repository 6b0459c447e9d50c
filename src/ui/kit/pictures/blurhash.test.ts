import { expect, test } from 'vitest'
import { blurhashHues, decodeBase83, decodeBlurhash } from './blurhash'

/** The hash of a single colour: no waves, and the colour in four digits. */
const DIGITS = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz#$%*+,-.:;=?@[]^_{|}~'
const plain = (color: number) => `00${[3, 2, 1, 0].map((place) => DIGITS[Math.floor(color / 83 ** place) % 83]).join('')}`

test('a hash without waves gives its colour, and a wave darkens one side as much as it brightens the other', () => {
  expect([...decodeBlurhash(plain(0xe02040), 2, 1)!]).toEqual([0xe0, 0x20, 0x40, 255, 0xe0, 0x20, 0x40, 255])
  // Two horizontal waves, the second at full strength for all three colours.
  const wave = `1~${plain(0x808080).slice(2)}${DIGITS[Math.floor((18 * 361 + 18 * 19 + 18) / 83)]}${DIGITS[(18 * 361 + 18 * 19 + 18) % 83]}`
  const greys = [...decodeBlurhash(wave, 4, 1)!].filter((_, k) => k % 4 === 0)
  expect(greys[0]).toBeGreaterThan(greys[1]!)
  expect(greys[1]).toBeGreaterThanOrEqual(greys[2]!)
  expect(greys[3]).toBeLessThan(0x80)
})

test.each(['', '00000', '0000000', '00"000', '10TI:j', plain(0x777777)])('%j has no colours', (hash) => {
  expect(blurhashHues(hash)).toBeNull()
})

test('finds a strong colour', () => {
  expect(blurhashHues(plain(0xe02020))).toEqual(['hsl(0 88% 64%)'])
  expect(decodeBase83('~')).toBe(82)
})
