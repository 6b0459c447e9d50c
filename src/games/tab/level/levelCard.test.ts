import { expect, test } from 'vitest'
import { groundOf } from './levelCard'

const channel = (part: number) => (part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4)
function contrastWithWhite(color: string): number {
  const [r, g, b] = [1, 3, 5].map((at) => channel(Number.parseInt(color.slice(at, at + 2), 16) / 255)) as [number, number, number]
  return 1.05 / (0.2126 * r + 0.7152 * g + 0.0722 * b + 0.05)
}

test.each(['#ffe28a', '#5be3a0', '#ffb1cb', '#a86f00', '#1a0d4d'])('white text is readable on the background for %s', (stone) => {
  expect(contrastWithWhite(groundOf(stone))).toBeGreaterThan(6)
})

test('a dark colour stays unchanged', () => expect(groundOf('#1a0d4d')).toBe('#1a0d4d'))
