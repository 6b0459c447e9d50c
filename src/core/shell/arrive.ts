import { type RefObject, useEffect, useRef } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { currentEntry } from '#/core/device/screenHistory'
import { onceDrawn } from '#/lib/onceDrawn'
import { patiently } from '#/lib/patiently'

const loadArrival = () => import('./arriveAt')

/** For every page, a screen's and a tab's alike, which is marked with `data-page`: leads the focus there when the page comes to the front. */
export function useArrival(page: RefObject<Element | null>, isInFront = true): void {
  const way = useNavigationType()
  const { key } = useLocation()
  const last = useRef<string>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: one arrives once, whatever goes on there
  useEffect(() => {
    if (!isInFront) return
    // What lay over it for a while may have been no page at all.
    const isBack = way === 'POP' || last.current === key
    const isStart = last.current === null && currentEntry().layer === 0
    last.current = key
    let end: (() => void) | undefined
    let gone = false
    // Waits for the first paint, because moving the focus makes the browser calculate the layout. This also keeps the code out of the app's
    // start.
    const callOff = onceDrawn(() => {
      patiently(loadArrival).then(({ arriveAt }) => {
        // React takes the element away from a page that waits for its code.
        if (!gone && page.current) end = arriveAt(page.current, { isBack, isStart })
      }, console.warn)
    })
    return () => {
      gone = true
      callOff()
      end?.()
    }
  }, [isInFront])
}
