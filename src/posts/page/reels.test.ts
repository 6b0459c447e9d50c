import { expect, test } from 'vitest'
import { makeHeartPop } from './heartPop'
import { pollResult } from './pollResult'

const pop = (level: number, lite = false) => makeHeartPop({ key: 1, x: 0, y: 0, level, palette: ['red', 'blue'], lite })

test('double taps in quick succession make the burst larger, up to a limit', () => {
  const bursts = [0, 1, 2, 3, 4].map((level) => pop(level))
  expect(bursts.map(({ particles, size }) => [particles.length, size])).toEqual([
    [7, 92],
    [9, 104],
    [11, 116],
    [13, 128],
    [13, 128],
  ])
  const { particles } = pop(0, true)
  expect([particles.length, particles.some(({ star }) => star)]).toEqual([4, false])
})

const option = (votes: number) => ({ label: '', votes })
const ask = { fa: '', en: '' }

test.each([
  ['the first vote of a poll makes up all of its votes', { ask, options: [option(0), option(0)] }, 1, undefined, [1, [0, 1], 1, false]],
  [
    'a vote that the server already knows isn’t counted twice',
    { ask, options: [option(2), option(3)], mine: 0 },
    undefined,
    undefined,
    [0, [2, 3], 5, false],
  ],
  [
    'the server’s count replaces the local one',
    { ask, options: [option(0), option(0)] },
    0,
    { counts: [4, 6], total: 10 },
    [0, [4, 6], 10, false],
  ],
  [
    'if the user has already voted on another phone, that vote counts',
    { ask, options: [option(2), option(3)], mine: 0 },
    1,
    undefined,
    [0, [2, 3], 5, false],
  ],
  ['a poll can end without the user’s vote', { ask, options: [option(1)], closesAt: 99 }, undefined, undefined, [null, [1], 1, true]],
] as const)('%s', (_, vote, voted, tally, expected) => {
  const { choice, counts, total, closed } = pollResult(vote as never, voted, tally, 100)
  expect([choice, counts, total, closed]).toEqual(expected)
})
