import { useViewsToday } from '#/account/countsStore'
import { useFlavor } from '#/core/net/flavour'
import { useUnreadStore } from '#/core/net/unreadStore'
import { useUnreadNotifications } from '#/core/net/useUnreadNotifications'

/** Number of new items per tab, by path. Add the counts of new features here. */
export function useTabCounts(): Record<string, number | undefined> {
  const { around } = useFlavor()
  const views = useViewsToday()
  const { total, matches } = useUnreadStore()
  const news = useUnreadNotifications()
  return { '/messages': around ? total + matches : total, '/explore': news, '/me': around ? views : 0 }
}
