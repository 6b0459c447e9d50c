/*
 * Checks that `parseMe` reads missing photos as an empty list, but an invalid value as `null`.
 */
import { expect, test } from 'vitest'
import { parseMe } from './parseMe'

test.each([
  ['a list', [{ id: 1 }], [{ id: 1 }]],
  ['no list, which means no photos', undefined, []],
  ['`null`, which is a fault of the server and removes no photo', null, null],
])('the account’s photos: %s', (_, photos, read) => {
  expect(parseMe({ user: { id: 7, photos } }).user.photos).toEqual(read)
})
