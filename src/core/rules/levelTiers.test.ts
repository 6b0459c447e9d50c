/*
 * Checks both edges of the ten-level tiers, level 0, and the last tier, which never ends.
 */
import { expect, test } from 'vitest'
import { nextTierLevel, tierOf } from './levelTiers'

test.each([
  [0, 1, 11],
  [10, 1, 11],
  [11, 2, 21],
  [80, 8, 81],
  [81, 9, null],
  [200, 9, null],
])('level %i belongs to tier %i, and the next tier starts at %s', (level, tier, next) => {
  expect(tierOf(level)).toBe(tier)
  expect(nextTierLevel(level)).toBe(next)
})
