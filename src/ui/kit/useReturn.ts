import { type RefObject, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'

/** The scroll positions of screens, by their place in the history. */
const left = new Map<string, number>()

/** For the `ref` of a `Screen`: restores its scroll position when the user returns from a screen opened from it. */
export function useReturn(): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null)
  const { key, pathname } = useLocation()
  // The key of the very first place is always "default", so the path is needed too.
  const place = `${key} ${pathname}`
  useLayoutEffect(() => {
    const box = scroller.current
    if (!box) return
    const top = left.get(place)
    if (top !== undefined) box.scrollTop = top
    return () => void left.set(place, box.scrollTop)
  }, [place])
  return scroller
}
