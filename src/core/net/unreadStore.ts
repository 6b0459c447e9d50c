import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

/** Numbers of unread messages and new matches, for components that don't load the conversations. */
export const useUnreadStore = create<{ total: number; matches: number }>()(
  kept(() => ({ total: 0, matches: 0 }), { name: 'kv.unread', spare: true }),
)

export const useUnreadTotal = (): number => useUnreadStore(({ total }) => total)
