import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import { useHiddenPosts } from './hiddenPosts'
import type { Post } from './post'

/** Ids of the people and posts that the user doesn't want to see. */
export interface Unwanted {
  blocked: readonly number[]
  muted: readonly number[]
  hidden: readonly number[]
}

function currentUnwanted(): Unwanted {
  const { ids, muted } = useBlocksStore.getState()
  return { blocked: ids, muted, hidden: useHiddenPosts.getState().ids }
}

/**
 * Whether a post shows in the feed, in search results, in strips and among related posts. Archived posts show only in their author's own
 * list.
 */
export const isVisible = ({ id, author, archived }: Post, { blocked, muted, hidden }: Unwanted = currentUnwanted()): boolean =>
  !archived && !hidden.includes(id) && !isBlockedOrMuted(blocked, muted, author.id)

export const useUnwanted = (): Unwanted => ({
  blocked: useBlocksStore(({ ids }) => ids),
  muted: useBlocksStore(({ muted }) => muted),
  hidden: useHiddenPosts(({ ids }) => ids),
})

export function useVisible(posts: readonly Post[]): readonly Post[] {
  const unwanted = useUnwanted()
  return posts.filter((post) => isVisible(post, unwanted))
}
