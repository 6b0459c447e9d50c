/*
 * Scrolls the container as far as needed when a text field inside it gets the focus, and again in
 * the frame after a keyboard event. Both listeners use one function that measures the field
 * against the visible part of the container.
 */
import { type RefObject, useEffect } from 'react'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { topWithin } from '../scrolling/topWithin'

/** The distance between the field and the edge, in px. */
const MARGIN = 16

/** Keeps the focused text field visible above the keyboard. */
export function useFieldInView(scroller: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    function scrollToField(): void {
      const box = scroller.current
      const field = document.activeElement
      if (!box || !(field instanceof HTMLElement) || !field.matches('input, textarea') || !box.contains(field)) return
      const top = topWithin(box, field) - box.scrollTop
      const height = field.offsetHeight
      const below = top + height - (box.clientHeight - MARGIN)
      const above = MARGIN - top
      let shift = 0
      // With the `kb` flag set, the field goes to the lower edge even if it is already visible, or
      // to the upper one if it is too tall to fit. A 40 px field at 500 px in a 400 px box gives
      // 540 - 384 = 156.
      if ('kb' in document.documentElement.dataset) shift = height > box.clientHeight - 2 * MARGIN ? -above : below
      else if (below > 0) shift = below
      else if (above > 0) shift = -above
      if (Math.abs(shift) >= 1) box.scrollTo({ top: box.scrollTop + shift, behavior: scrollBehavior() })
    }
    let frame = 0
    const showSoon = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(scrollToField)
    }
    document.addEventListener('focusin', scrollToField)
    addEventListener('kv:keyboard', showSoon)
    return () => {
      cancelAnimationFrame(frame)
      document.removeEventListener('focusin', scrollToField)
      removeEventListener('kv:keyboard', showSoon)
    }
  }, [scroller])
}
