import { create } from 'zustand'
import { serverDayKey } from '#/core/clock/serverDay'
import { useHasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number, object, optional } from '#/lib/schema'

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
  /** Null until the server has sent them. */
  counts: Counts | null
  /** The day that `viewsToday` belongs to. */
  day: string
  set: (counts: Counts) => void
  /** Updates some of the counts, if they are known. */
  mergeCounts: (counts: Partial<Counts>) => void
  /** Adds to the known counts. */
  bump: (changes: Partial<Counts>) => void
  /** Resets the daily count on a new day. */
  roll: () => void
  bumpPosts: (change: number) => void
  bumpViews: (change: number) => void
}

const addCount = (value: number | undefined, change: number) => Math.max(0, (value ?? 0) + change)

/** The user's view, like and follower counts from the server, persisted for the next start. */
export const useCountsStore = create<CountsState>()(
  persisted(
    (set, get) => ({
      counts: null,
      day: '',
      set: (counts) => set({ counts, day: serverDayKey() }),
      mergeCounts: (updates) => set(({ counts }) => (counts ? { counts: { ...counts, ...updates } } : {})),
      bump: (changes) => {
        const { counts, mergeCounts } = get()
        const names = Object.keys(changes) as (keyof Counts)[]
        if (counts) mergeCounts(Object.fromEntries(names.map((name) => [name, addCount(counts[name], changes[name]!)])))
      },
      bumpPosts: (change) => get().bump({ posts: change }),
      bumpViews: (change) => get().bump({ views: change, viewsToday: change }),
      roll: () => {
        const { counts, day } = get()
        if (counts && day !== serverDayKey()) set({ counts: { ...counts, viewsToday: 0 }, day: serverDayKey() })
      },
    }),
    {
      name: 'kv.counts',
      scope: 'account',
      version: 2,
      isCache: true,
      onRehydrate: (counts) => counts.roll(),
      read: fields({
        counts: nullable(
          object({
            views: number,
            viewsToday: optional(number),
            viewsWeek: optional(number),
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
/** False while a user with an account waits for the server's counts. */
export function useCountsLoaded(): boolean {
  const hasAccount = useHasSession()
  return useCountsStore(({ counts }) => counts !== null || !hasAccount)
}
export const useViewsToday = (): number => useCountsStore(({ counts }) => counts?.viewsToday ?? 0)
