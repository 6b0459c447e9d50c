/*
 * Runs the actions against the real stores and reads the result back from them. The stores are
 * shared by the tests of the file: the first test empties the follow store at its end, the others
 * leave the account store filled.
 */
import { expect, test } from 'vitest'
import { useAccountStore } from '#/core/access/accountStore'
import { useFollowStore } from '#/people/followStore'
import { storeActions } from './actions'

test('followers that come with other data don’t replace known ones', () => {
  const { seedFollowers } = storeActions.useFollowStore
  const { hydrate, reset } = useFollowStore.getState()
  const lists = () => [useFollowStore.getState().following, useFollowStore.getState().followers]
  seedFollowers([1, 2])
  // Ignored, because the list already holds 1 and 2.
  seedFollowers([3])
  expect(lists()).toEqual([[], [1, 2]])
  // Unlike seeding, this replaces lists that are already known.
  hydrate([4], [5])
  expect(lists()).toEqual([[4], [5]])
  reset()
  expect(lists()).toEqual([[], []])
})

test('a notice that arrives twice is listed once', () => {
  const { notice } = storeActions.useAccountStore
  // New notices go in front, so 2 comes before 1 in the result.
  for (const id of [1, 2, 2]) notice({ id, kind: 'warning', createdAt: id })
  expect(useAccountStore.getState().notices.map(({ id }) => id)).toEqual([2, 1])
})

test('there is one appeal per sanction, trimmed and limited in length', () => {
  const { appeal } = storeActions.useAccountStore
  const account = useAccountStore.getState
  account().hydrate({ sanctions: [1, 2].map((id) => ({ id, scope: 'post', reason: 'spam', startsAt: 0, endsAt: null })) })
  // The leading space shows that the text is trimmed before it is cut: the other way round, only
  // 999 letters would remain.
  appeal(1, ` ${'a'.repeat(1200)}`)
  appeal(1, 'again')
  appeal(2, 'why')
  const [first, second] = account().sanctions.map(({ appeal }) => appeal!)
  expect(first!.body).toBe('a'.repeat(1000))
  expect(second).toMatchObject({ id: first!.id - 1, sanctionId: 2, status: 'open' })
  account().attachAppeal({ sanctionId: 1 }, null)
  expect(account().sanctions[0]!.appeal).toBeNull()
})
