import { type ReactNode, useEffect } from 'react'
import { createPortal } from 'react-dom'
import { whenStill } from '#/lib/whenStill'
import { stackHost } from './StackSlot'

/** The room that several share at the lower edge of whatever page is on top: each stands above the one before it, and pages end above them. */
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
      // A page that grows under a finger would have its buttons pressed by mistake.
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
