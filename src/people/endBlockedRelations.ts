import { isBlocked, onBlocksChanged } from './blocked'
import { useFollowStore } from './followStore'
import { useLikesStore } from './likesStore'

/** Otherwise a waiting like or follow would still reach a blocked person, and an earlier like would count again after the block. */
function endBlockedRelations(): void {
  const { ids, unlike } = useLikesStore.getState()
  const { following, followers, endBothFollows } = useFollowStore.getState()
  for (const id of ids) if (isBlocked(id)) unlike(id)
  for (const id of new Set([...following, ...followers])) if (isBlocked(id)) endBothFollows(id)
}

/** Ends likes and follows between the user and the people whom they block, here or on another phone. */
export function watchBlockedRelations(): void {
  endBlockedRelations()
  onBlocksChanged(endBlockedRelations)
}
