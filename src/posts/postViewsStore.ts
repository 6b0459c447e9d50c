import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { mapped, number, shaped } from '#/lib/shapes'

interface PostViewsState {
  /** How many views the owner has already seen, by post. */
  seen: Record<number, number>
  markSeen: (postId: number, views: number) => void
  /** Counts the owner's own view as seen. */
  absorbOwn: (postId: number) => void
}

const MOST_KEPT = 300

export const usePostViewsStore = create<PostViewsState>()(
  persisted(
    (set) => ({
      seen: {},
      markSeen: (postId, views) => set(({ seen }) => ({ seen: { ...seen, [postId]: views } })),
      absorbOwn: (postId) => set(({ seen }) => ({ seen: { ...seen, [postId]: (seen[postId] ?? 0) + 1 } })),
    }),
    // Keys are in ascending order, and the latest posts have the highest ids.
    {
      name: 'kv.postViews',
      whose: 'account',
      keep: ({ seen }) => ({ seen: Object.fromEntries(Object.entries(seen).slice(-MOST_KEPT)) }),
      read: shaped({ seen: mapped(number) }),
    },
  ),
)

export const newViewsSince = (seen: PostViewsState['seen'], postId: number, views: number): number =>
  Math.max(0, views - (seen[postId] ?? 0))
