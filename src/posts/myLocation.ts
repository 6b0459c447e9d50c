import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'

interface MyLocationState {
  /** Longitude and latitude. The phone's position is never read. Distances are measured from the place in the user's profile. */
  at: [number, number] | null
  state: 'idle' | 'asking' | 'denied' | 'unavailable'
  /** The user has seen what a position would be used for. */
  asked: boolean
  markAsked: () => void
  clear: () => void
  request: () => Promise<[number, number] | null>
}

export const useMyLocation = create<MyLocationState>()(
  persisted(
    (set) => ({
      at: null,
      state: 'idle',
      asked: false,
      markAsked: () => set({ asked: true }),
      clear: () => set({ at: null, state: 'idle' }),
      request: async () => null,
    }),
    // No position is stored, and one that an older version has stored is deleted.
    { name: 'kv.myLocation', scope: 'user', partialize: ({ asked }) => ({ asked }), read: () => ({}), onRehydrate: ({ clear }) => clear() },
  ),
)
