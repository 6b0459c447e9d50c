import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

/** How many messages are new, for whoever shows the number without the conversations. */
export const useUnreadStore = create<{ total: number }>()(kept(() => ({ total: 0 }), { name: 'kv.unread', spare: true }))

export const useUnreadTotal = (): number => useUnreadStore(({ total }) => total)
