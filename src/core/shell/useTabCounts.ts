import { useViewsToday } from '#/account/countsStore'
import { useFlavor } from '#/core/net/flavour'
import { useUnreadStore } from '#/core/net/unreadStore'
import { useUnreadNotifications } from '#/core/net/useUnreadNotifications'

/** What each tab has new, by its path. A feature that counts something adds it here. */
export function useTabCounts(): Record<string, number | undefined> {
  const { around } = useFlavor()
  const views = useViewsToday()
  const { total, matches } = useUnreadStore()
  const news = useUnreadNotifications()
  return { '/messages': around ? total + matches : total, '/explore': news, '/me': around ? views : 0 }
}
