import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'

/** Numbers of unread messages and new matches, for components that don't load the conversations. */
export const useUnreadStore = create<{ total: number; matches: number }>()(
  persisted(() => ({ total: 0, matches: 0 }), { name: 'kv.unread', scope: 'account', isCache: true }),
)

export const useUnreadTotal = (): number => useUnreadStore(({ total }) => total)
