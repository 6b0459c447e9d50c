import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { layerHost } from './layerHost'

/**
 * For dialogs that fill the screen (`data-layer fixed inset-0 z-50`). The dialog covers only its own page, so that app-wide layers can
 * cover it, such as the transition into a match.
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
