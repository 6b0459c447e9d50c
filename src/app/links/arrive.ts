import { type RefObject, useEffect, useRef } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { afterPaint } from '#/lib/afterPaint'
import { withRetries } from '#/lib/withRetries'
import { currentEntry } from '#/ui/navigation/screenHistory'

const loadArrival = () => import('./arriveAt')

/**
 * Moves the focus into a screen or tab when it comes to the front, and when another match opens on it. Each of them is marked with
 * `data-page`.
 */
export function useArrival(page: RefObject<Element | null>, isInFront = true): void {
  const way = useNavigationType()
  const { key, search } = useLocation()
  const match = new URLSearchParams(search).get('match')
  const last = useRef<string>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus moves once for each page and match
  useEffect(() => {
    if (!isInFront) return
    // The history entry is the same if what covered the page wasn't a page itself.
    const isBack = way === 'POP' || last.current === key
    const isStart = last.current === null && currentEntry().layer === 0
    last.current = key
    // While a part of the page loads, React may hide the page and empty the ref.
    const element = page.current
    let end: (() => void) | undefined
    let isUnmounted = false
    // Waits for the first paint, because moving the focus makes the browser calculate the layout. This also keeps the code out of the app's
    // start.
    const cancel = afterPaint(() => {
      withRetries(loadArrival).then(({ arriveAt }) => {
        if (!isUnmounted && element) end = arriveAt(element, { isBack, isStart })
      }, console.warn)
    })
    return () => {
      isUnmounted = true
      cancel()
      end?.()
    }
  }, [isInFront, match])
}
