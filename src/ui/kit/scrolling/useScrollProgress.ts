import { type RefObject, useEffect, useEffectEvent } from 'react'
import { clamp } from '#/lib/clamp'
import { scrollerOf } from './scrollerOf'

/** Writes the scroll progress of a page into a CSS variable of its element: 0 at the top, 1 after `distance` px. */
export function useScrollProgress(
  page: RefObject<HTMLElement | null>,
  distance: number,
  variable: `--${string}`,
  onHalf?: (past: boolean) => void,
): void {
  const notify = useEffectEvent((past: boolean) => onHalf?.(past))
  useEffect(() => {
    const element = page.current
    if (!element) return
    const scroller = scrollerOf(element) ?? document.documentElement
    let written = -1
    let wasPast: boolean | undefined
    let frame = 0
    const writeProgress = () => {
      frame = 0
      const progress = Math.round(clamp(scroller.scrollTop / distance, 0, 1) * 100) / 100
      // After `distance` px, the value stays the same, so scrolling a long list costs nothing.
      if (progress !== written) element.style.setProperty(variable, String(progress))
      written = progress
      const past = progress > 0.5
      if (past !== wasPast) notify(past)
      wasPast = past
    }
    const scheduleWrite = () => {
      if (!frame) frame = requestAnimationFrame(writeProgress)
    }
    writeProgress()
    scroller.addEventListener('scroll', scheduleWrite, { passive: true })
    return () => {
      cancelAnimationFrame(frame)
      scroller.removeEventListener('scroll', scheduleWrite)
    }
  }, [page, distance, variable])
}
