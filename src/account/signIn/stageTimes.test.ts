/*
 * Checks the slide at each boundary and just before the later ones.
 */
import { expect, test } from 'vitest'
import { stageSlideAt } from './stageTimes'

test('each caption shows from its own start to the next one’s', () => {
  expect([0, 1.74, 1.75, 5.14, 5.15, 9.2].map(stageSlideAt)).toEqual([0, 0, 1, 1, 2, 2])
})
