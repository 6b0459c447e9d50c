import { expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { toPerson } from '#/people/person'
import { useProfileStore } from './profileStore'
import { sharedInterests } from './sharedInterests'

test('shared interests are those that both have chosen, or popular ones if the user has no account', () => {
  const other = toPerson({ id: 7, interests: ['football', 'music', 'coffee'] })
  expect(sharedInterests(other).map(({ en }) => en)).toEqual(['Music', 'Tea & coffee'])
  useSessionStore.setState({ userId: '1' })
  useProfileStore.setState({ interests: ['football', 'yoga'] })
  expect(sharedInterests(other).map(({ en }) => en)).toEqual(['Football'])
})
