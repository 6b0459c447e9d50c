import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, number, record } from '#/lib/schema'

interface PostViewsState {
  /** How many views the owner has already seen, by post. Missing for posts that this phone hasn't loaded yet. */
  seen: Record<number, number>
  /** Takes the present views of posts that are new to this phone as seen. */
  addUnknownPosts: (posts: readonly { id: number; views: number }[]) => void
  markSeen: (postId: number, views: number) => void
  /** Counts the owner's own view as seen. */
  absorbOwn: (postId: number) => void
}

const MAX_KEPT = 300

export const usePostViewsStore = create<PostViewsState>()(
  persisted(
    (set) => ({
      seen: {},
      addUnknownPosts: (posts) =>
        set(({ seen }) => {
          const fresh = posts.filter(({ id }) => id > 0 && !(id in seen))
          return fresh.length ? { seen: { ...seen, ...Object.fromEntries(fresh.map(({ id, views }) => [id, views])) } } : {}
        }),
      markSeen: (postId, views) => set(({ seen }) => ({ seen: { ...seen, [postId]: views } })),
      absorbOwn: (postId) => set(({ seen }) => (postId in seen ? { seen: { ...seen, [postId]: seen[postId]! + 1 } } : {})),
    }),
    // Keys are in ascending order, and the latest posts have the highest ids.
    {
      name: 'kv.postViews',
      scope: 'account',
      partialize: ({ seen }) => ({ seen: Object.fromEntries(Object.entries(seen).slice(-MAX_KEPT)) }),
      read: fields({ seen: record(number) }),
    },
  ),
)

export const newViewsSince = (seen: PostViewsState['seen'], postId: number, views: number): number =>
  Math.max(0, views - (seen[postId] ?? views))
