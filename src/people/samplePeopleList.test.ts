import { expect, test } from 'vitest'
import { sampleId, sampleNumber } from '#/core/net/request/sampleIds'
import { MINUTE } from '#/lib/time'
import { samplePeople } from './samplePeople'
import { samplePeopleList } from './samplePeopleList'

const known = { following: [2, 5, 7].map(sampleId), followers: [5, 9].map(sampleId), count: 4, now: 1000 * MINUTE }
test.each([
  ['following', [2, 5, 7]],
  ['followers', [5, 9]],
  ['friends', [5]],
  ['likes', [4, 5, 6, 7]],
  ['views', [1, 2, 3, 4]],
] as const)('%s', (kind, ids) => {
  expect(samplePeopleList(kind, samplePeople(), known).map(({ id }) => sampleNumber(id))).toEqual(ids)
})

test('visitors have the number of their visits and the time of the last one', () => {
  expect(samplePeopleList('views_today', samplePeople(), known)[2]!.visit).toEqual({ n: 4, at: 997 * MINUTE })
})
