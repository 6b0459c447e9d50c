import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import type { Post } from './post'
import { usePostActions } from './postActions'

/** What the person doesn't want to see. */
export interface Unwanted {
  blocked: readonly number[]
  muted: readonly number[]
  hidden: ReadonlySet<number>
}

function unwantedNow(): Unwanted {
  const { ids, muted } = useBlocksStore.getState()
  return { blocked: ids, muted, hidden: usePostActions.getState().hidden }
}

/** Whether a post shows in the feed, in the search, in strips and beside others. Their owner finds archived ones among all of theirs. */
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
