import { useViewsToday } from '#/account/countsStore'
import { useFlavor } from '#/core/net/flavour'

/** What each tab has new, by its path. A feature that counts something adds it here. */
export function useTabCounts(): Record<string, number | undefined> {
  const { around } = useFlavor()
  const views = useViewsToday()
  return { '/me': around ? views : 0 }
}
