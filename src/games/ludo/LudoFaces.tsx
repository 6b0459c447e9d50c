import { useEffect, useEffectEvent, useState } from 'react'
import { useBackClose } from '#/core/device/backStack'
import { FacesBar } from '#/games/platform/reactions/FacesBar'
import type { ReactionId } from '#/games/platform/reactions/gameReactions'
import { cn } from '#/ui/kit/cn'
import { playSfx } from '#/ui/sound/sfx'

/** It gets out of the way by itself. */
const REST_MS = 6000

interface LudoFacesProps {
  /** Without a die there is room between the keys. */
  between: boolean
  onSend: (id: ReactionId) => void
  onShop: () => void
  onClose: () => void
}

/** The faces that one can throw at the table, over the controls. It is mounted while it is open. */
export function LudoFaces({ between, onSend, onShop, onClose }: LudoFacesProps) {
  const [sent, setSent] = useState(0)
  const close = useEffectEvent(onClose)
  useBackClose(true, onClose)
  useEffect(() => {
    playSfx('sheet-open')
    return () => playSfx('sheet-close')
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: every face that is sent begins the wait anew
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
