import { use, useLayoutEffect } from 'react'
import { InFront } from './inFront'

let locks = 0
/** How many of them are of what lies over the page. */
let covers = 0
let unlockPage = () => {}
const listeners = new Set<(held: boolean) => void>()

/** Tells when something comes to lie over the page, such as a sheet, and when the last one has gone. At once, if it lies there already. */
export function onPageHeld(listener: (held: boolean) => void): void {
  listeners.add(listener)
  if (covers) listener(true)
}

function hold(isCover: boolean): () => void {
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
  // A page's own scrollbar stands on the right, also where the writing begins there.
  if (scrollbar > 0) style.paddingRight = `${scrollbar}px`
  return () => {
    style.overflow = overflow
    style.paddingRight = paddingRight
  }
}

/**
 * Holds the page still while `active`. It scrolls again when the last lock of all is gone, in whatever order they go. `isCover`: for what lies
 * over the page, and not for a page that scrolls by itself.
 */
export function useBodyScrollLock(active: boolean, isCover = true): void {
  const holds = use(InFront) && active
  // A sheet that returns with its page is there before anybody asks whether they may come up.
  useLayoutEffect(() => (holds ? hold(isCover) : undefined), [holds, isCover])
}
