import { type ReactNode, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { whenStill } from '#/lib/whenStill'
import { stackHost } from './StackSlot'

/** Shared space at the bottom edge of the top page. Elements are stacked, and pages end above them. */
export function BottomStack({ children }: { children: ReactNode }) {
  useEffect(() => {
    const page = document.documentElement.style
    let height = 0
    let callOff = () => {}
    const watch = new ResizeObserver(() => {
      const before = height
      height = stackHost.offsetHeight
      callOff()
      const write = () => page.setProperty('--kv-stack', `${height}px`)
      // If a page grew during a touch, the user would press the wrong button.
      if (height < before) callOff = whenStill(write)
      else write()
    })
    watch.observe(stackHost)
    return () => {
      watch.disconnect()
      callOff()
      page.removeProperty('--kv-stack')
    }
  }, [])
  return createPortal(children, stackHost)
}
