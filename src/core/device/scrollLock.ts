import { useEffect } from 'react'

let locks = 0
let unlockPage = () => {}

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
    if (locks++ === 0) unlockPage = lockPage()
    return () => {
      if (--locks === 0) unlockPage()
    }
  }, [active])
}
