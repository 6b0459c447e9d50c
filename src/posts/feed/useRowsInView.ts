import { type RefObject, startTransition, useEffect, useRef, useState } from 'react'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'

/**
 * Rows are added and removed in groups of this size. Each change makes the browser compose the page's layers again, which costs more than a
 * few tiles.
 */
const STEP = 3
/** Number of rows that are rendered beyond the screen, on each side. */
const AHEAD = 8
/** Used until the screen's height is known. No phone shows more rows. */
const FIRST = 9

/**
 * The first and last row to render, in a grid whose rows are all equally high. Only rows near the screen are rendered, so a feed of any
 * length costs as much as one screen. `renderAround` is for a jump: without it, the screen would be empty for a moment.
 */
export function useRowsInView(
  grid: RefObject<HTMLElement | null>,
  rows: number,
): [from: number, to: number, renderAround: (row: number) => void] {
  const [top, setTop] = useState(0)
  const [screen, setScreen] = useState(FIRST)
  const drawn = useRef(top)
  useEffect(() => {
    drawn.current = top
  }, [top])
  useEffect(() => {
    const element = grid.current!
    const scroller = scrollerOf(element) ?? document.documentElement
    /** Where the grid starts within the scroller, and the height of a row, in px. */
    let begin = 0
    let row = 0
    let shown = -1
    // Measures nothing, because that would cost time in every frame of a scroll.
    const updateVisibleRows = () => {
      if (!row) return
      const next = Math.max(0, STEP * Math.floor((scroller.scrollTop - begin) / row / STEP))
      if (next === shown) return
      shown = next
      // Uses a transition, so that touches come first. But on a busy phone it can take seconds, so the rows are rendered at once if the
      // screen would be empty.
      if (Math.abs(next - drawn.current) > AHEAD) setTop(next)
      else startTransition(() => setTop(next))
    }
    const measureRows = () => {
      const { top: now, height } = element.getBoundingClientRect()
      // A hidden page keeps its rows.
      if (!height) return
      begin = now - scroller.getBoundingClientRect().top + scroller.scrollTop
      row = height / rows
      setScreen(Math.ceil(scroller.clientHeight / row))
      updateVisibleRows()
    }
    // Anything that moves the grid also changes the page's height: content above it, the language, or the font size.
    const sizes = new ResizeObserver(measureRows)
    for (const part of [scroller, ...scroller.children]) sizes.observe(part)
    scroller.addEventListener('scroll', updateVisibleRows, { passive: true })
    return () => {
      sizes.disconnect()
      scroller.removeEventListener('scroll', updateVisibleRows)
    }
  }, [grid, rows])
  // If the feed has just become shorter, its end is still rendered.
  const first = Math.min(top, rows)
  return [first - AHEAD, first + screen + STEP + AHEAD, setTop]
}
