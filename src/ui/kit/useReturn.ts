import { type RefObject, useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'

/** How screens were left, by their place in the history. */
const left = new Map<string, { top: number; button: number }>()

/** For the `ref` of a `Screen`: who comes back from further in finds it where they left it, with the focus on the same row. */
export function useReturn(): RefObject<HTMLDivElement | null> {
  const scroller = useRef<HTMLDivElement>(null)
  const { key, pathname } = useLocation()
  // The first place of all is only called "default".
  const place = `${key} ${pathname}`
  useLayoutEffect(() => {
    const box = scroller.current
    if (!box) return
    const buttons = () => [...box.querySelectorAll<Element>('button')]
    const before = left.get(place)
    if (before) {
      box.scrollTop = before.top
      ;(buttons()[before.button] as HTMLElement | undefined)?.focus({ preventScroll: true })
    }
    return () => {
      const { activeElement } = document
      left.set(place, { top: box.scrollTop, button: activeElement ? buttons().indexOf(activeElement) : -1 })
    }
  }, [place])
  return scroller
}
