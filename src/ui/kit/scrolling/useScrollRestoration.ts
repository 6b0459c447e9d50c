import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'

/** The scroll positions of screens, by their place in the history. */
const savedPositions = new Map<string, number>()

/** For the `ref` of a `Screen`: restores its scroll position when the user returns from a screen opened from it. */
export function useScrollRestoration(): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null)
  const { key, pathname } = useLocation()
  const [ownPath] = useState(pathname)
  // The key of the very first place is always "default", so the path is needed too.
  const place = `${key} ${pathname}`
  useLayoutEffect(() => {
    const box = scroller.current
    // While a screen fades out, the address is already that of the next one.
    if (!box || pathname !== ownPath) return
    const top = savedPositions.get(place) ?? 0
    // Content that loads later makes the page longer, so the position is restored again until the user touches the page.
    const growth = new ResizeObserver(restore)
    const stop = () => growth.disconnect()
    function restore() {
      box!.scrollTop = top
      if (box!.scrollTop > top - 1) stop()
    }
    growth.observe(box.lastElementChild!)
    restore()
    box.addEventListener('pointerdown', stop)
    return () => {
      stop()
      box.removeEventListener('pointerdown', stop)
      savedPositions.set(place, box.scrollTop)
    }
  }, [place, pathname, ownPath])
  return scroller
}
