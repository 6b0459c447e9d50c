import { expect, test } from 'vitest'
import { findPeople } from './findPeople'
import { toPerson } from './person'

const people = [
  toPerson({ id: 1, name: 'علی کریمی', username: 'ali.k' }),
  toPerson({ id: 2, name: 'آیدا', username: 'aida' }),
  toPerson({ id: 3, name: 'Ali Rezaei' }),
  toPerson({ id: 4, username: 'constructor' }),
]

test.each([
  ['علي كريمي', [1]],
  ['کریمی علی', [1]],
  ['ايدا', [2]],
  ['ALI', [1, 3]],
  ['@aida', [2]],
  ['constructor', [4]],
  [' ', [1, 2, 3, 4]],
  ['علی رضایی', []],
])('“%s” finds %j', (query, ids) => {
  expect(findPeople(people, query).map(({ id }) => id)).toEqual(ids)
})
