import { type RefObject, useEffect, useState } from 'react'

/** Whether the element has ever been within `margin` px of the screen. Its content is loaded only then. */
export function useCameNear(element: RefObject<Element | null>, margin = 0): boolean {
  const [near, setNear] = useState(false)
  useEffect(() => {
    const watcher = new IntersectionObserver((entries) => entries.some((entry) => entry.isIntersecting) && setNear(true), {
      rootMargin: `${margin}px`,
    })
    watcher.observe(element.current!)
    return () => watcher.disconnect()
  }, [element, margin])
  return near
}
