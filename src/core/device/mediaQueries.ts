import { useSyncExternalStore } from 'react'

const lists = new Map<string, MediaQueryList>()

/** Callers with the same query share one list. */
function getQueryList(query: string): MediaQueryList {
  const list = lists.get(query) ?? matchMedia(query)
  lists.set(query, list)
  return list
}

export function useMediaQuery(query: string): boolean {
  return useSyncExternalStore(
    (onChange) => {
      const list = getQueryList(query)
      list.addEventListener('change', onChange)
      return () => list.removeEventListener('change', onChange)
    },
    () => getQueryList(query).matches,
    () => false,
  )
}

/**
 * A phone in landscape, where layouts have two columns. Stylesheets use the same condition. The orientation alone would also match a narrow
 * split screen, which has no space for columns.
 */
export const LANDSCAPE = '(min-width: 540px) and (max-height: 540px)'

export const useIsWide = (): boolean => useMediaQuery('(min-width: 1024px)')

const CALM = '(prefers-reduced-motion: reduce)'
export const usePrefersReducedMotion = (): boolean => useMediaQuery(CALM)
/** For use outside of rendering, just before an animation starts. */
export const prefersReducedMotion = (): boolean => matchMedia(CALM).matches
export const onReducedMotion = (run: () => void): void => getQueryList(CALM).addEventListener('change', run)
/** How the app scrolls by itself: `scrollTo({ top, behavior: scrollBehavior() })`. With reduced motion, it jumps. */
// biome-ignore lint/plugin: every other file calls this function
export const scrollBehavior = (): ScrollBehavior => (prefersReducedMotion() ? 'instant' : 'smooth')
