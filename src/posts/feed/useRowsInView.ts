import { type RefObject, startTransition, useEffect, useRef, useState } from 'react'
import { scrollParent } from '#/ui/kit/scrollParent'

/** Rows come and go so many at a time: each change has the page's layers put together anew, which costs more than a few tiles. */
const STEP = 3
/** So many rows beyond the screen are drawn, on either side. */
const AHEAD = 8
/** Before the screen is known: no phone shows more. */
const FIRST = 9

/**
 * Which rows of a grid with rows of one height are worth drawing: those near the screen, from and to. A feed of any length costs what
 * one screenful does.
 */
export function useRowsInView(grid: RefObject<HTMLElement | null>, rows: number): [from: number, to: number] {
  const [top, setTop] = useState(0)
  const [screen, setScreen] = useState(FIRST)
  const drawn = useRef(top)
  useEffect(() => {
    drawn.current = top
  }, [top])
  useEffect(() => {
    const element = grid.current!
    const scroller = scrollParent(element)
    /** Where the grid begins in what scrolls, and how high a row is. */
    let begin = 0
    let row = 0
    let shown = -1
    // Nothing is measured here: that would cost each frame of a scroll.
    const look = () => {
      if (!row) return
      const next = Math.max(0, STEP * Math.floor((scroller.scrollTop - begin) / row / STEP))
      if (next === shown) return
      shown = next
      // The finger goes first, as long as there is something to see under it: on a busy phone a transition can wait for seconds.
      if (Math.abs(next - drawn.current) > AHEAD) setTop(next)
      else startTransition(() => setTop(next))
    }
    const measure = () => {
      const { top: now, height } = element.getBoundingClientRect()
      // A hidden page keeps what it shows.
      if (!height) return
      begin = now - scroller.getBoundingClientRect().top + scroller.scrollTop
      row = height / rows
      setScreen(Math.ceil(scroller.clientHeight / row))
      look()
    }
    // Whatever moves the grid makes the page longer or shorter: what stands above it, the language, the size of the letters.
    const sizes = new ResizeObserver(measure)
    for (const part of [scroller, ...scroller.children]) sizes.observe(part)
    scroller.addEventListener('scroll', look, { passive: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', look)
    }
  }, [grid, rows])
  // A feed that has just become shorter still shows its end.
  const first = Math.min(top, rows)
  return [first - AHEAD, first + screen + STEP + AHEAD]
}
