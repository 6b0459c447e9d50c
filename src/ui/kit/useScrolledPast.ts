import { type RefObject, useEffect, useState } from 'react'
import { scrollParent } from './scrollParent'

/** Has the marker gone out above, or under a header that lies there? Costs nothing while one scrolls. */
export function useScrolledPast(marker: RefObject<HTMLElement | null>, header?: RefObject<HTMLElement | null>, active = true): boolean {
  const [past, setPast] = useState(false)
  useEffect(() => {
    if (!active || !marker.current) return
    const scroller = scrollParent(marker.current)
    const watch = new IntersectionObserver(
      (entries) => {
        // A busy page hears of several crossings at once: the last one holds.
        const entry = entries.at(-1)
        // A hidden page has no height: it keeps its look.
        if (entry?.rootBounds?.height) setPast(!entry.isIntersecting && entry.boundingClientRect.top <= entry.rootBounds.top)
      },
      { root: scroller === document.documentElement ? null : scroller, rootMargin: `-${header?.current?.offsetHeight ?? 0}px 0px 0px` },
    )
    watch.observe(marker.current)
    return () => watch.disconnect()
  }, [marker, header, active])
  return past
}
