import { type RefObject, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'

/** How far screens were scrolled, by their place in the history. */
const left = new Map<string, number>()

/** For the `ref` of a `Screen`: who comes back from further in finds it scrolled as they left it. */
export function useReturn(): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null)
  const { key, pathname } = useLocation()
  // The first place of all is only called "default".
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
