import { type RefObject, useEffect } from 'react'
import { scrollParent } from '#/ui/kit/scrollParent'

const WAY_PX = 56

/** Writes how far a page has gone under its header, from 0 to 1, into `--kv-msg-p`. */
export function useScrollProgress(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = page.current!
    const scroller = scrollParent(element)
    let shown = -1
    const write = () => {
      const progress = Math.min(1, Math.max(0, scroller.scrollTop / WAY_PX))
      // Past the first steps nothing changes, and a long list scrolls without any work.
      if (progress !== shown) element.style.setProperty('--kv-msg-p', String(progress))
      shown = progress
    }
    write()
    scroller.addEventListener('scroll', write, { passive: true })
    return () => scroller.removeEventListener('scroll', write)
  }, [page])
}
