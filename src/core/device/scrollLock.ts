import { useEffect } from 'react'

let locks = 0
let unlockPage = () => {}
const listeners = new Set<(held: boolean) => void>()

/** Tells when something comes to lie over the page, such as a sheet, and when the last one has gone. At once, if it lies there already. */
export function onPageHeld(listener: (held: boolean) => void): void {
  listeners.add(listener)
  if (locks) listener(true)
}

function hold(): void {
  if (locks++) return
  unlockPage = lockPage()
  for (const listener of listeners) listener(true)
}

function release(): void {
  if (--locks) return
  unlockPage()
  for (const listener of listeners) listener(false)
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

/** Holds the page still while `active`. It scrolls again when the last lock of all is gone, in whatever order they go. */
export function useBodyScrollLock(active: boolean): void {
  useEffect(() => {
    if (!active) return
    hold()
    return release
  }, [active])
}
