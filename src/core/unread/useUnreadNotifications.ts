import { create } from 'zustand'
import { resetPerUser } from '#/core/storage/persistedStore'

/** Number of unread notifications, for components that don't load the list. The list updates it. */
export const useUnreadNotificationsStore = create<{ total: number }>()(() => ({ total: 0 }))
resetPerUser(useUnreadNotificationsStore)

export const useUnreadNotifications = (): number => useUnreadNotificationsStore(({ total }) => total)
