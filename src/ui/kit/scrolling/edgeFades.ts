import { subscribeToCovers } from '#/ui/navigation/navigation'

export type Axis = 'x' | 'y'

/** One observer for all scrolling elements of the app. */
const watched = new Map<Element, () => void>()
const sizes =
  typeof ResizeObserver === 'undefined'
    ? null
    : new ResizeObserver((entries) => {
        for (const measure of new Set(entries.map(({ target }) => watched.get(target)))) measure?.()
      })

/** Scrollers to measure in the next frame. Each function measures one, and returns a function that writes the result. */
const scheduled = new Map<Element, () => (() => void) | undefined>()
let frame = 0

/**
 * Measures all scrollers before the style of any of them changes. Otherwise the browser would calculate the layout again for each.
 * Scrollers on covered tabs wait until the tabs are visible again, which avoids calculating the layout of the tabs.
 */
function updateFades(): void {
  frame = 0
  const looks = [...scheduled].filter(([scroller]) => !scroller.closest('[data-covered]'))
  const writes = looks.map(([, measureFades]) => measureFades())
  for (const [scroller] of looks) scheduled.delete(scroller)
  for (const write of writes) write?.()
}

function scheduleFadeUpdate(): void {
  if (!frame && scheduled.size) frame = requestAnimationFrame(updateFades)
}
subscribeToCovers(scheduleFadeUpdate)

/**
 * Tells the style sheet which edges have more content beyond them: `--kv-fade-s` at the left or top, `--kv-fade-e` at the right or bottom.
 * `measure` can be called at any time and measures at most once per frame.
 */
export function watchEdges(scroller: HTMLElement, axis: Axis): { measure: () => void; stop: () => void } {
  // Read with the first measurement. While the page is still being built, reading it would force the browser to calculate all styles.
  let mirrored: boolean | undefined
  let written = ''

  function measureFades(): (() => void) | undefined {
    const [offset, content, visible] =
      axis === 'x'
        ? [scroller.scrollLeft, scroller.scrollWidth, scroller.clientWidth]
        : [scroller.scrollTop, scroller.scrollHeight, scroller.clientHeight]
    // From right to left, browsers report negative offsets.
    const position = Math.abs(offset)
    const end = Math.max(0, content - visible)
    mirrored ??= axis === 'x' && getComputedStyle(scroller).direction === 'rtl'
    const before = position > 1
    const after = position < end - 1
    const [start, stop] = mirrored ? [after, before] : [before, after]
    const found = `${start} ${stop} ${end > 1}`
    if (found === written) return
    written = found
    return () => {
      scroller.style.setProperty('--kv-fade-s', start ? '1' : '0')
      scroller.style.setProperty('--kv-fade-e', stop ? '1' : '0')
      scroller.dataset.fade = end > 1 ? 'on' : 'off'
    }
  }

  const measure = () => {
    scheduled.set(scroller, measureFades)
    scheduleFadeUpdate()
  }
  const parts = [scroller, scroller.firstElementChild].filter((part) => part !== null)
  for (const part of parts) {
    watched.set(part, measure)
    sizes?.observe(part)
  }
  // Measures in the first visible frame, when the browser calculates the layout anyway.
  measure()
  return {
    measure,
    stop: () => {
      scheduled.delete(scroller)
      for (const part of parts) {
        watched.delete(part)
        sizes?.unobserve(part)
      }
    },
  }
}
