/*
 * Checks the pure functions behind two settings screens: the rounding and units of storage sizes,
 * and the grouping and filtering of activities.
 */
import { expect, test } from 'vitest'
import type { ActivityEntry } from '#/people/activityLog'
import { activityByDay } from './activityByDay'
import { formatStorageSize, isTiny } from './storageSize'

const MIB = 1_048_576

// The unit is chosen before rounding, so 1023.6 MB becomes 1024 MB and not 1 GB. 1280 / 1024 is
// 1.25, which rounds up to 1.3.
test.each([
  [0, '0 MB'],
  [1023.6 * MIB, '1024 MB'],
  [1024 * MIB, '1 GB'],
  [1280 * MIB, '1.3 GB'],
])('%d bytes show as %s', (bytes, text) => {
  expect(formatStorageSize(bytes, String, 'MB', 'GB')).toBe(text)
  expect(isTiny(bytes)).toBe(false)
})

test('half a megabyte counts as tiny, zero doesn’t', () => {
  expect(isTiny(MIB / 2)).toBe(true)
})

test('activities are grouped by day, without the people whom the user has passed on', () => {
  // Months count from 0, so 11 is December. Noon in local time keeps an entry clear of midnight.
  const entry = (id: string, kind: ActivityEntry['kind'], day: number): ActivityEntry => ({
    id,
    kind,
    subject: '',
    at: new Date(2026, 11, day, 12).getTime(),
  })
  const entries = [
    entry('a', 'follow', 23),
    entry('b', 'profile.pass', 23),
    entry('c', 'post.like', 23),
    entry('d', 'comment.like', 22),
    entry('e', 'post.comment', 22),
  ]
  // Shortens each group to its day and joined ids.
  const shown = (filter: Parameters<typeof activityByDay>[1]) =>
    activityByDay(entries, filter, 'en').map(({ day, entries }) => [day, entries.map(({ id }) => id).join('')])
  expect(shown('all')).toEqual([
    ['23 December 2026', 'ac'],
    ['22 December 2026', 'de'],
  ])
  expect(shown('people')).toEqual([['23 December 2026', 'a']])
  expect(shown('comments')).toEqual([['22 December 2026', 'de']])
})
