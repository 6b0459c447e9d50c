import { type RefObject, startTransition, useEffect, useState } from 'react'
import { scrollParent } from '#/ui/kit/scrollParent'

/** Rows are drawn so many at a time. */
const STEP = 3
const AHEAD = 9
/** More than any phone shows at once. */
const SCREEN = 12

/**
 * Which rows of a grid with rows of one height are worth drawing: those near the screen, from and to. A feed of any length costs what
 * one screenful does.
 */
export function useRowsInView(grid: RefObject<HTMLElement | null>, rows: number): [from: number, to: number] {
  const [step, setStep] = useState(0)
  useEffect(() => {
    const element = grid.current
    if (!element || rows <= SCREEN + AHEAD) return
    const scroller = scrollParent(element)
    let shown = -1
    const look = () => {
      const { top, height } = element.getBoundingClientRect()
      // A hidden page keeps what it shows.
      if (!height) return
      const above = Math.max(0, scroller.getBoundingClientRect().top - top)
      const next = Math.floor((above / height) * (rows / STEP))
      if (next === shown) return
      shown = next
      // The finger goes first.
      startTransition(() => setStep(next))
    }
    look()
    scroller.addEventListener('scroll', look, { passive: true })
    return () => scroller.removeEventListener('scroll', look)
  }, [grid, rows])
  const top = Math.min(step * STEP, rows)
  return [top - AHEAD, top + SCREEN + AHEAD]
}
