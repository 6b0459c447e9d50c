import { Smile } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { FacesShop } from './FacesShop'
import type { ReactionId } from './gameReactions'
import { OpenFaces } from './OpenFaces'
import { ReactionOverlay } from './ReactionOverlay'
import type { ReactionFlight } from './useReactionOverlay'
import '../table.css'

interface SeatFaceProps {
  /** The player's picture. */
  children: ReactNode
  flights: readonly ReactionFlight[]
  /** Only for the user's own seat, while they can send reactions. */
  onSend?: (id: ReactionId) => void
}

/**
 * A player's picture, on which their reactions land. The user's own one is also the button for the reactions, which cover the rest of the
 * seat: the nearest positioned element.
 */
export function SeatFace({ children, flights, onSend }: SeatFaceProps) {
  const t = useT()
  const [open, setOpen] = useState<'faces' | 'shop' | null>(null)
  const close = () => setOpen(null)
  return (
    <>
      <span className="reaction-seat">
        {children}
        {onSend && (
          <PlainButton
            aria-label={t('quiz.reactions')}
            aria-expanded={open === 'faces'}
            className="reaction-key"
            feel="select"
            onClick={() => setOpen(open ? null : 'faces')}
          >
            <Smile size={22} strokeWidth={2.25} />
          </PlainButton>
        )}
        <ReactionOverlay items={flights} />
      </span>
      {onSend && open === 'faces' && <OpenFaces className="reaction-bar" onSend={onSend} onShop={() => setOpen('shop')} onClose={close} />}
      {onSend && <FacesShop open={open === 'shop'} onClose={close} />}
    </>
  )
}
