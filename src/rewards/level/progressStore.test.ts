import { expect, test } from 'vitest'
import { levelOf } from './progressStore'

test.each([
  [-5, 1, -5, 100],
  [99, 1, 99, 100],
  [100, 2, 0, 200],
  [176_999, 59, 5899, 5900],
  [177_000, 60, 0, 6000],
  [1_017_000, 200, 6000, 6000],
  [9_999_999, 200, 6000, 6000],
])('%s points are level %s', (xp, level, into, need) => {
  expect(levelOf(xp)).toEqual({ level, into, need })
})
