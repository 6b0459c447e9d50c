import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'
import { listOf } from '#/lib/readFields'
import { sender } from '#/safety/unsent'

/** A like, or its end, of which the server hasn't heard. */
interface LikeNews {
  id: number
  liked: boolean
  source?: string
}

interface LikesState {
  ids: number[]
  /** The latest word about each person, in order. */
  unsent: LikeNews[]
  /** False when the person was liked already: then there is nothing to celebrate. */
  like: (id: number, source?: string) => boolean
  unlike: (id: number) => void
  reset: () => void
}

/** The people whom the person likes. The server hears of it as soon as it can. */
export const useLikesStore = create<LikesState>()(
  kept(
    (set, get) => {
      function tell(news: LikeNews): void {
        // Sample people are unknown to the server.
        if (!hasSession()) return
        set(({ unsent }) => ({ unsent: [...unsent.filter(({ id }) => id !== news.id), news] }))
        void flushLikes()
      }
      return {
        ids: [],
        unsent: [],
        like: (id, source = 'around') => {
          if (get().ids.includes(id)) return false
          set(({ ids }) => ({ ids: [...ids, id] }))
          tell({ id, liked: true, source })
          return true
        },
        unlike: (id) => {
          set(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
          tell({ id, liked: false })
        },
        reset: () => set({ ids: [], unsent: [] }),
      }
    },
    {
      name: 'kv.likes',
      version: 1,
      read: ({ ids, unsent }) => ({ ids: listOf<number>(ids, 'number') ?? [], unsent: listOf<LikeNews>(unsent, 'object') ?? [] }),
    },
  ),
)

type Refused = (id: number) => void
const refusals = new Set<Refused>()
/** Hears of likes that the server didn't take. Gives what ends it. */
export function onLikeRefused(listener: Refused): () => void {
  refusals.add(listener)
  return () => refusals.delete(listener)
}

const LONGEST_WAIT_MS = 20_000

/** Tells the server of likes, the first first. Without an answer the rest waits. */
export const flushLikes = sender<LikeNews>({
  next: () => useLikesStore.getState().unsent[0],
  send: ({ id, liked, source }) => {
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS)
    return liked
      ? apiRequest(`/users/${id}/like`, { method: 'POST', json: { source }, signal })
      : apiRequest(`/users/${id}/like`, { method: 'DELETE', signal })
  },
  close: (told, refused) => {
    const taken = !refused || !told.liked
    useLikesStore.setState(({ ids, unsent }) => ({
      // The person may have changed their mind meanwhile: that is other news.
      unsent: unsent.filter((news) => news !== told),
      ids: taken ? ids : ids.filter((id) => id !== told.id),
    }))
    if (!taken) for (const listener of refusals) listener(told.id)
  },
})

export const useIsLiked = (id: number | null): boolean => useLikesStore(({ ids }) => id !== null && ids.includes(id))
