import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { kept } from '#/lib/keptStore'

interface LikesState {
  ids: number[]
  /** False when the person was liked already: then there is nothing to celebrate. */
  like: (id: number, source?: string) => boolean
  unlike: (id: number) => void
  reset: () => void
}

/** The people whom the person likes. */
export const useLikesStore = create<LikesState>()(
  kept(
    (set, get) => {
      const remove = (id: number) => set(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
      return {
        ids: [],
        like: (id, source = 'around') => {
          if (get().ids.includes(id)) return false
          set(({ ids }) => ({ ids: [...ids, id] }))
          apiRequest(`/users/${id}/like`, { method: 'POST', json: { source } }).catch(() => remove(id))
          return true
        },
        unlike: (id) => {
          remove(id)
          apiRequest(`/users/${id}/like`, { method: 'DELETE' }).catch(() => {})
        },
        reset: () => set({ ids: [] }),
      }
    },
    { name: 'kv.likes', version: 1 },
  ),
)

export const useIsLiked = (id: number | null): boolean => useLikesStore(({ ids }) => id !== null && ids.includes(id))
