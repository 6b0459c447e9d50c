export type Axis = 'x' | 'y'

/** One observer for all scrollers of the app. */
const watched = new Map<Element, () => void>()
const sizes =
  typeof ResizeObserver === 'undefined'
    ? null
    : new ResizeObserver((entries) => {
        for (const measure of new Set(entries.map(({ target }) => watched.get(target)))) measure?.()
      })

/**
 * Tells the style sheet which edges have more content beyond them: `--kv-fade-s` at the left or top, `--kv-fade-e`
 * at the right or bottom. `measure` may be called at will, and looks once a frame.
 */
export function watchEdges(scroller: HTMLElement, axis: Axis): { measure: () => void; stop: () => void } {
  // Asked for with the first look: while the page is still being built, it would cost all of its styles.
  let mirrored: boolean | undefined
  let written = ''
  let frame = 0

  function look(): void {
    frame = 0
    const [offset, content, visible] =
      axis === 'x'
        ? [scroller.scrollLeft, scroller.scrollWidth, scroller.clientWidth]
        : [scroller.scrollTop, scroller.scrollHeight, scroller.clientHeight]
    // From right to left, browsers count below zero.
    const position = Math.abs(offset)
    const end = Math.max(0, content - visible)
    mirrored ??= axis === 'x' && getComputedStyle(scroller).direction === 'rtl'
    const before = position > 1
    const after = position < end - 1
    const [start, stop] = mirrored ? [after, before] : [before, after]
    const found = `${start} ${stop} ${end > 1}`
    if (found === written) return
    written = found
    scroller.style.setProperty('--kv-fade-s', start ? '1' : '0')
    scroller.style.setProperty('--kv-fade-e', stop ? '1' : '0')
    scroller.dataset.fade = end > 1 ? 'on' : 'off'
  }

  const measure = () => {
    frame ||= requestAnimationFrame(look)
  }
  const parts = [scroller, scroller.firstElementChild].filter((part) => part !== null)
  for (const part of parts) {
    watched.set(part, measure)
    sizes?.observe(part)
  }
  // In the frame that shows it, when it is laid out anyway.
  measure()
  return {
    measure,
    stop: () => {
      cancelAnimationFrame(frame)
      for (const part of parts) {
        watched.delete(part)
        sizes?.unobserve(part)
      }
    },
  }
}
