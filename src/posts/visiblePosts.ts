import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import type { Post } from './post'
import { usePostActions } from './postActions'

/** Ids of the people and posts that the user doesn't want to see. */
export interface Unwanted {
  blocked: readonly number[]
  muted: readonly number[]
  hidden: ReadonlySet<number>
}

function unwantedNow(): Unwanted {
  const { ids, muted } = useBlocksStore.getState()
  return { blocked: ids, muted, hidden: usePostActions.getState().hidden }
}

/**
 * Whether a post shows in the feed, in search results, in strips and among related posts. Archived posts show only in their author's own
 * list.
 */
export const isVisible = ({ id, author, archived }: Post, { blocked, muted, hidden }: Unwanted = unwantedNow()): boolean =>
  !archived && !hidden.has(id) && !isBlockedOrMuted(blocked, muted, author.id)

export const useUnwanted = (): Unwanted => ({
  blocked: useBlocksStore(({ ids }) => ids),
  muted: useBlocksStore(({ muted }) => muted),
  hidden: usePostActions(({ hidden }) => hidden),
})

export function useVisible(posts: readonly Post[]): readonly Post[] {
  const unwanted = useUnwanted()
  return posts.filter((post) => isVisible(post, unwanted))
}
