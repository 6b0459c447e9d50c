import { useViewsToday } from '#/account/countsStore'
import { useFlavor } from '#/core/access/flavor'
import { useUnreadStore } from '#/core/unread/unreadStore'
import { useUnreadNotifications } from '#/core/unread/useUnreadNotifications'

/** Number of new items per tab, by path. Add the counts of new features here. */
export function useTabCounts(): Record<string, number | undefined> {
  const { around } = useFlavor()
  const views = useViewsToday()
  const { total, matches } = useUnreadStore()
  const unread = useUnreadNotifications()
  return { '/messages': around ? total + matches : total, '/explore': unread, '/me': around ? views : 0 }
}
