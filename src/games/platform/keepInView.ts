import type { RefCallback } from 'react'

/**
 * A `ref` for the last part of a table that players need all the time. If the table is higher than the window, it opens scrolled to this
 * part, and scrolls there again after each change of the window's size.
 */
export const keepInView: RefCallback<HTMLElement> = (last) => {
  if (!last) return
  const screen = last.parentElement!
  const sizes = new ResizeObserver(() => {
    screen.scrollTop = last.offsetTop + last.offsetHeight - screen.clientHeight
  })
  sizes.observe(screen)
  return () => sizes.disconnect()
}
