import { expect, test } from 'vitest'
import { useFollowStore } from './followStore'

test('followers that come with other data don’t replace known ones', () => {
  const { seedFollowers, hydrate, reset } = useFollowStore.getState()
  const lists = () => [useFollowStore.getState().following, useFollowStore.getState().followers]
  seedFollowers([1, 2])
  seedFollowers([3])
  expect(lists()).toEqual([[], [1, 2]])
  hydrate([4], [5])
  expect(lists()).toEqual([[4], [5]])
  reset()
  expect(lists()).toEqual([[], []])
})
