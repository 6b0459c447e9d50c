import { type RefObject, useEffect } from 'react'
import { useLocation } from 'react-router'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { topWithin } from './topWithin'

const FRAMES = 20
const FLASH_MS = 1600

/** Visits that have shown their row, by the key of their history entry. Returning to one keeps the page where the user left it. */
const shown = new Set<string>()

/** Scrolls to the row whose id is in the address as `?focus=`, and highlights it for a moment. */
export function useScrollToRow(scroller: RefObject<HTMLElement | null>): void {
  const { search, key } = useLocation()
  const id = new URLSearchParams(search).get('focus')
  useEffect(() => {
    if (!id || shown.has(`${key} ${id}`)) return
    let frame = 0
    let tries = 0
    function scrollToRow(): void {
      const box = scroller.current
      const row = box?.querySelector<HTMLElement>(`[data-row="${CSS.escape(id!)}"]`)
      if (box?.clientHeight && row?.offsetHeight) {
        // The browser limits the value to the page.
        box.scrollTo({ top: topWithin(box, row) - (box.clientHeight - row.offsetHeight) / 2, behavior: scrollBehavior() })
        shown.add(`${key} ${id}`)
        row.dataset.flash = ''
        setTimeout(() => delete row.dataset.flash, FLASH_MS)
        return
      }
      tries += 1
      if (tries < FRAMES) frame = requestAnimationFrame(scrollToRow)
    }
    frame = requestAnimationFrame(scrollToRow)
    return () => cancelAnimationFrame(frame)
  }, [id, key, scroller])
}
