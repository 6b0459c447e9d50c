import { create } from 'zustand'
import { useHasSession } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'
import { maybe, number, orNull, record, shaped } from '#/lib/shapes'

export interface Counts {
  views: number
  viewsToday?: number
  viewsWeek?: number
  likes: number
  friends: number
  posts: number
  followers: number
  following: number
}

const NONE: Counts = { views: 0, likes: 0, friends: 0, posts: 0, followers: 0, following: 0 }

interface CountsState {
  /** Null before the server has told them. */
  counts: Counts | null
  set: (counts: Counts) => void
  bumpPosts: (by: number) => void
  bumpViews: (by: number) => void
}

const sum = (value: number | undefined, by: number) => Math.max(0, (value ?? 0) + by)

/** How much of the person's work others have seen. The server's word, kept for the next start. */
export const useCountsStore = create<CountsState>()(
  kept(
    (set) => ({
      counts: null,
      set: (counts) => set({ counts }),
      bumpPosts: (by) => set(({ counts }) => (counts ? { counts: { ...counts, posts: sum(counts.posts, by) } } : {})),
      bumpViews: (by) =>
        set(({ counts }) =>
          counts ? { counts: { ...counts, views: sum(counts.views, by), viewsToday: sum(counts.viewsToday, by) } } : {},
        ),
    }),
    {
      name: 'kv.counts',
      version: 2,
      spare: true,
      read: shaped({
        counts: orNull(
          record({
            views: number,
            viewsToday: maybe(number),
            viewsWeek: maybe(number),
            likes: number,
            friends: number,
            posts: number,
            followers: number,
            following: number,
          }),
        ),
      }),
    },
  ),
)

export const useCounts = (): Counts => useCountsStore(({ counts }) => counts ?? NONE)
/** False: somebody has an account, and the server hasn't told yet. */
export function useCountsKnown(): boolean {
  const hasAccount = useHasSession()
  return useCountsStore(({ counts }) => counts !== null || !hasAccount)
}
export const useViewsCount = (): number => useCountsStore(({ counts }) => counts?.views ?? 0)
export const useViewsToday = (): number => useCountsStore(({ counts }) => counts?.viewsToday ?? 0)
