import { type ReactNode, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { whenUserIdle } from '#/lib/whenUserIdle'
import { stackHost } from './StackSlot'

/** Shared space at the bottom edge of the top page. Elements are stacked, and pages end above them. */
export function BottomStack({ children }: { children: ReactNode }) {
  useEffect(() => {
    const page = document.documentElement.style
    let height = 0
    let cancel = () => {}
    const watch = new ResizeObserver(() => {
      const before = height
      height = stackHost.offsetHeight
      cancel()
      const writeStackHeight = () => page.setProperty('--kv-stack', `${height}px`)
      // If a page grew during a touch, the user would press the wrong button.
      if (height < before) cancel = whenUserIdle(writeStackHeight)
      else writeStackHeight()
    })
    watch.observe(stackHost)
    return () => {
      watch.disconnect()
      cancel()
      page.removeProperty('--kv-stack')
    }
  }, [])
  return createPortal(children, stackHost)
}
