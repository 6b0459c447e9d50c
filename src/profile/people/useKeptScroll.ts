import { type RefObject, useLayoutEffect } from 'react'
import { recallScroll, rememberScroll } from '#/ui/kit/keptScroll'

/** The content may load in pieces, so restoring the position is repeated for up to this many frames. */
const MOST_FRAMES = 40

/** Restores the scroll position if the user returns to a screen after a short time. */
export function useKeptScroll(scroller: RefObject<HTMLElement | null>, key: string, ready: boolean): void {
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element || !ready) return
    const top = recallScroll(key) ?? 0
    let [frame, frames] = [0, 0]
    const place = () => {
      element.scrollTop = top
      frames += 1
      if (Math.abs(element.scrollTop - top) > 1 && frames < MOST_FRAMES) frame = requestAnimationFrame(place)
    }
    const stop = () => cancelAnimationFrame(frame)
    if (top) place()
    element.addEventListener('pointerdown', stop)
    element.addEventListener('wheel', stop, { passive: true })
    return () => {
      stop()
      element.removeEventListener('pointerdown', stop)
      element.removeEventListener('wheel', stop)
      if (element.scrollTop > 0) rememberScroll(key, Math.round(element.scrollTop))
    }
  }, [scroller, key, ready])
}
