/*
 * Takes the user from the profile store through postAuthor into personPassesFilters, so that a
 * post the server doesn't have yet is filtered by the facts of the profile. Each row changes one
 * filter on top of the defaults.
 */
import { expect, test } from 'vitest'
import { useProfileStore } from '#/account/profileStore'
import { EXPLORE_FILTER_DEFAULTS, personPassesFilters } from '../feed/exploreSettings'
import { postAuthor } from './postAuthor'

test.each([
  ['her gender', { gender: 'w' }, true],
  ['the other gender', { gender: 'm' }, false],
  ['verified photos', { verifiedOnly: true }, true],
  ['her city', { cityIds: ['shiraz'] }, true],
  ['another city', { cityIds: ['tehran'] }, false],
  ['her age', { ageFrom: 30, ageTo: 40 }, false],
] as const)('the post that a woman has just published, filtered by %s', (_, filter, isShown) => {
  useProfileStore.setState({
    gender: 'woman',
    birth: { y: 1930, m: 1, d: 1 },
    place: { mode: 'manual', cityId: 'shiraz' },
    verify: { state: 'verified', at: null, reason: null },
  })
  const author = postAuthor({ id: 1, name: 'Sara', photos: [''], fallback: '', gold: false })
  // The rows are readonly, so cityIds is copied; a row without it gets an empty list.
  expect(
    personPassesFilters(author, { ...EXPLORE_FILTER_DEFAULTS, ...filter, cityIds: [...('cityIds' in filter ? filter.cityIds : [])] }, null),
  ).toBe(isShown)
})
