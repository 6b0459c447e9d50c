import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

interface MyLocationState {
  /** Longitude and latitude. The phone's position is never read: distances count from the place in the person's profile. */
  at: [number, number] | null
  state: 'idle' | 'asking' | 'denied' | 'unavailable'
  /** The person has seen what a position would be used for. */
  asked: boolean
  markAsked: () => void
  clear: () => void
  request: () => Promise<[number, number] | null>
}

export const useMyLocation = create<MyLocationState>()(
  kept(
    (set) => ({
      at: null,
      state: 'idle',
      asked: false,
      markAsked: () => set({ asked: true }),
      clear: () => set({ at: null, state: 'idle' }),
      request: async () => null,
    }),
    // No position survives a restart, not even one that an older version has stored.
    { name: 'kv.myLocation', keep: ({ asked }) => ({ asked }), read: () => ({}), onRead: ({ clear }) => clear() },
  ),
)
