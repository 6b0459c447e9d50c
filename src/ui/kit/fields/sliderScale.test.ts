/*
 * Checks both slider scales, including clamping and a range without width.
 */
import { expect, test } from 'vitest'
import { linearScale, logScale } from './sliderScale'

test('a logarithmic scale gives small and large values the same space', () => {
  const scale = logScale(1, 1000)
  expect(scale.fromRaw(50)).toBeCloseTo(31.62, 2)
  // The log of 10 is a third of the log of 1000, so 33.33 rounds to 33.
  expect(scale.toRaw(10)).toBe(33)
  expect([0, 1, 1000, 5000].map(scale.toRaw)).toEqual([0, 0, 100, 100])
})

test('a linear scale with a single value puts it at the start', () => {
  expect(linearScale(18, 80).toFraction(49)).toBe(0.5)
  expect(linearScale(5, 5).toFraction(5)).toBe(0)
})
