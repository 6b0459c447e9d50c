import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { layerHost } from './layerHost'

/**
 * Around a dialog that fills the screen (`data-layer fixed inset-0 z-50`). It lies over its own page alone, so that it is covered by what comes
 * up over every page, such as the way to a match that has begun.
 */
export function PageLayer({ children }: { children: ReactNode }) {
  const marker = useRef<HTMLSpanElement>(null)
  const [host, setHost] = useState<Element | null>(null)
  useLayoutEffect(() => setHost(layerHost(marker.current!)), [])
  return (
    <>
      <span ref={marker} hidden />
      {host && createPortal(children, host)}
    </>
  )
}
