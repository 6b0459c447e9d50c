import { use, useLayoutEffect } from 'react'
import { InFrontContext } from './inFront'

let locks = 0
/** Number of locks that belong to something above the page. */
let covers = 0
let unlockPage = () => {}
const listeners = new Set<(isCovered: boolean) => void>()

/**
 * Reports when something covers the page, such as a sheet, and when the last one is gone. Calls the listener at once if the page is covered
 * already.
 */
export function onPageCovered(listener: (isCovered: boolean) => void): void {
  listeners.add(listener)
  if (covers) listener(true)
}

function holdScrollLock(isCover: boolean): () => void {
  if (!locks++) unlockPage = lockPage()
  if (isCover && !covers++) for (const listener of listeners) listener(true)
  return () => {
    if (!--locks) unlockPage()
    if (isCover && !--covers) for (const listener of listeners) listener(false)
  }
}

function lockPage(): () => void {
  const { style } = document.body
  const { overflow, paddingRight } = style
  const scrollbar = window.innerWidth - document.documentElement.clientWidth
  style.overflow = 'hidden'
  // The page's scrollbar is always on the right, even in right-to-left layouts.
  if (scrollbar > 0) style.paddingRight = `${scrollbar}px`
  return () => {
    style.overflow = overflow
    style.paddingRight = paddingRight
  }
}

/**
 * Stops the page from scrolling while `active`. It scrolls again after the last lock is released, in any order. `isCover`: false for a page
 * that scrolls itself.
 */
export function useBodyScrollLock(active: boolean, isCover = true): void {
  const holds = use(InFrontContext) && active
  // A layout effect, so that a sheet that returns with its page counts before other sheets ask to open.
  useLayoutEffect(() => (holds ? holdScrollLock(isCover) : undefined), [holds, isCover])
}
