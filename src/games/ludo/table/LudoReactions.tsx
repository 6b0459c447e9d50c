import { useEffect, useEffectEvent, useState } from 'react'
import { playSfx } from '#/core/sound/sfx'
import { FacesBar } from '#/games/platform/reactions/FacesBar'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { cn } from '#/ui/kit/cn'
import { useBackClose } from '#/ui/navigation/backStack'

/** Closes by itself after this time in ms. */
const REST_MS = 6000

interface LudoFacesProps {
  /** There is no die, so the reactions fit between the buttons. */
  between: boolean
  onSend: (id: ReactionId) => void
  onShop: () => void
  onClose: () => void
}

/** The reactions that the user can send. Mounted only while open. */
export function LudoReactions({ between, onSend, onShop, onClose }: LudoFacesProps) {
  const [sent, setSent] = useState(0)
  const close = useEffectEvent(onClose)
  useBackClose(true, onClose)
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
    <div className={cn('ludo-faces table-lip', between && 'is-between')}>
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
