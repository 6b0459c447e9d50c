import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { mapped, number, shaped } from '#/lib/shapes'

interface PostViewsState {
  /** By post: how many of its views the owner knows of. */
  seen: Record<number, number>
  markSeen: (postId: number, views: number) => void
  /** The owner's own look is no news to them. */
  absorbOwn: (postId: number) => void
}

const MOST_KEPT = 300

export const usePostViewsStore = create<PostViewsState>()(
  kept(
    (set) => ({
      seen: {},
      markSeen: (postId, views) => set(({ seen }) => ({ seen: { ...seen, [postId]: views } })),
      absorbOwn: (postId) => set(({ seen }) => ({ seen: { ...seen, [postId]: (seen[postId] ?? 0) + 1 } })),
    }),
    // The latest posts have the highest numbers.
    {
      name: 'kv.postViews',
      keep: ({ seen }) => ({ seen: Object.fromEntries(Object.entries(seen).slice(-MOST_KEPT)) }),
      read: shaped({ seen: mapped(number) }),
    },
  ),
)

export const newViewsSince = (seen: PostViewsState['seen'], postId: number, views: number): number =>
  Math.max(0, views - (seen[postId] ?? 0))
