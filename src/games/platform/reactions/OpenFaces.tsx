import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { playSfx } from '#/core/sound/sfx'
import { useBackClose } from '#/ui/navigation/backStack'
import { FacesBar } from './FacesBar'
import type { ReactionId } from './gameReactions'

/** Closes by itself after this time in ms. */
const REST_MS = 6000

interface OpenFacesProps {
  className: string
  onSend: (id: ReactionId) => void
  onShop: () => void
  onClose: () => void
}

/** The reactions that the user can send, over a part of the table. Mounted only while open. */
export function OpenFaces({ className, onSend, onShop, onClose }: OpenFacesProps) {
  const [sent, setSent] = useState(0)
  const bar = useRef<HTMLDivElement>(null)
  const close = useEffectEvent(onClose)
  useBackClose(true, onClose)
  // Returns the focus to the button that opened the reactions. Otherwise, closing the shop would focus whatever is at their place, such as
  // a move in nard.
  useLayoutEffect(() => {
    const [box, opener] = [bar.current!, document.activeElement]
    return () => {
      if (box.contains(document.activeElement) && opener instanceof HTMLElement) opener.focus({ preventScroll: true })
    }
  }, [])
  useEffect(() => {
    playSfx('sheet-open')
    return () => playSfx('sheet-close')
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each sent face restarts the timeout
  useEffect(() => {
    const timer = setTimeout(() => close(), REST_MS)
    return () => clearTimeout(timer)
  }, [sent])
  return (
    <div ref={bar} className={className}>
      <FacesBar
        entrance
        onShop={onShop}
        onSend={(id) => {
          setSent(sent + 1)
          onSend(id)
        }}
      />
    </div>
  )
}
