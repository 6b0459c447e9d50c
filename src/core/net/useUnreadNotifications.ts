import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

/** How many notifications are new, for whoever shows the number without the list. The list keeps it. */
export const useUnreadCount = create<{ total: number }>()(() => ({ total: 0 }))
forgetWithOwner(useUnreadCount)

export const useUnreadNotifications = (): number => useUnreadCount(({ total }) => total)
