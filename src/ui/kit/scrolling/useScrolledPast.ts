import { type RefObject, useEffect, useState } from 'react'
import { scrollerOf } from './scrollerOf'

/** Whether the marker has scrolled out at the top, or under a header there. Costs nothing during scrolling. */
export function useScrolledPast(marker: RefObject<HTMLElement | null>, header?: RefObject<HTMLElement | null>, active = true): boolean {
  const [past, setPast] = useState(false)
  useEffect(() => {
    if (!active || !marker.current) return
    const scroller = scrollerOf(marker.current) ?? document.documentElement
    const watch = new IntersectionObserver(
      (entries) => {
        // A busy page gets several changes at once, of which the last one counts.
        const entry = entries.at(-1)
        // A hidden page has no height, and keeps its state.
        if (entry?.rootBounds?.height) setPast(!entry.isIntersecting && entry.boundingClientRect.top <= entry.rootBounds.top)
      },
      { root: scroller === document.documentElement ? null : scroller, rootMargin: `-${header?.current?.offsetHeight ?? 0}px 0px 0px` },
    )
    watch.observe(marker.current)
    return () => watch.disconnect()
  }, [marker, header, active])
  return past
}
