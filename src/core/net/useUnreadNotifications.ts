import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'

/** Number of unread notifications, for components that don't load the list. The list updates it. */
export const useUnreadCount = create<{ total: number }>()(() => ({ total: 0 }))
forgetWithOwner(useUnreadCount)

export const useUnreadNotifications = (): number => useUnreadCount(({ total }) => total)
