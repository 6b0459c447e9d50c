import { expect, test } from 'vitest'
import { INTERESTS, searchInterests } from './interests'

test('interests are found in both languages, in the catalogue’s order', () => {
  expect(searchInterests(' #@ ')).toBe(INTERESTS)
  expect(searchInterests('کافه گردی').map(({ id }) => id)).toEqual(['cafe'])
  expect(searchInterests('mus').map(({ id }) => id)).toEqual(['music', 'concert', 'music_play'])
})
