import { expect, test } from 'vitest'
import { useBlocksStore } from './blocksStore'
import { watchBlockedRelations } from './endBlockedRelations'
import { useFollowStore } from './followStore'
import { useLikesStore } from './likesStore'

test('a block ends likes and follows, even if it came before their code was loaded', () => {
  useLikesStore.setState({ ids: [7, 8, 9] })
  useFollowStore.setState({ following: [7, 9], followers: [7, 8, 9] })
  const relations = () => [useLikesStore.getState().ids, useFollowStore.getState().following, useFollowStore.getState().followers]
  useBlocksStore.setState({ ids: [7] })
  watchBlockedRelations()
  expect(relations()).toEqual([[8, 9], [9], [8, 9]])
  useBlocksStore.setState({ ids: [7, 8] })
  expect(relations()).toEqual([[9], [9], [9]])
})
