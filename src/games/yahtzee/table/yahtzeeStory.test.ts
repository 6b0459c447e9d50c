/*
 * Each game is a list of rounds written as my points, their points and my bonus, next to the index
 * of the round that turningPoint must return, or null.
 */
import { expect, test } from 'vitest'
import { turningPoint } from './yahtzeeStory'

const round = (pts: number, bonus = 0) => ({ r: 0, box: 'chance' as const, pts, bonus, dice: [], path: [], keeps: [], auto: false })

test.each([
  [
    'a game without a decisive round has no turning point',
    [
      [20, 11],
      [5, 9],
    ],
    null,
  ],
  [
    'of two equally decisive rounds, the first one is the turning point',
    [
      [20, 18],
      [0, 25],
      [30, 5],
    ],
    1,
  ],
  [
    'a bonus counts as part of its round',
    [
      [20, 0],
      [30, 30, 100],
    ],
    1,
  ],
  ['a round that one player never reached isn’t a turning point', [[50, null], [10, 20]], 1],
  // biome-ignore format: a game a line
] as const)('%s', (_, game, at) => {
  // In the last game, null becomes a missing entry, so round 0 is skipped despite its 50 points.
  // Round 1 is 10 apart, just enough to count.
  const story = game.map(([mine, theirs, bonus], r) => ({
    r,
    mine: round(mine, bonus),
    theirs: theirs === null ? undefined : round(theirs),
  }))
  expect(turningPoint(story)?.r ?? null).toBe(at)
})
