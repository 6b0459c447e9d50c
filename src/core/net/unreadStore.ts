import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

/** How many messages are new, and how many matches, for whoever shows the numbers without the conversations. */
export const useUnreadStore = create<{ total: number; matches: number }>()(
  kept(() => ({ total: 0, matches: 0 }), { name: 'kv.unread', spare: true }),
)

export const useUnreadTotal = (): number => useUnreadStore(({ total }) => total)
