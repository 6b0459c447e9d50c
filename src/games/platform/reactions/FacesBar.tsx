import { Plus } from 'lucide-react'
import { useEffect } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { loadLottie, reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { FaceButton, popInProps } from './FaceButton'
import { faceAnimation, REACTIONS, type ReactionId, useOwnedReactions } from './gameReactions'

interface FacesBarProps {
  /** `from`: the tapped button, from which the reaction can fly. */
  onSend: (id: ReactionId, from: HTMLElement) => void
  /** Opens `FacesShop`. */
  onShop: () => void
  /** The reactions pop in one after another. */
  entrance?: boolean
}

/** The reactions that the user can send, one tap each, and a button for more. */
export function FacesBar({ onSend, onShop, entrance = false }: FacesBarProps) {
  const t = useT()
  const owned = useOwnedReactions()
  const faces = owned.join()
  // Preloads the animations, so that the first tap plays one at once.
  useEffect(() => {
    if (reactionsAnimate()) for (const id of faces.split(',') as ReactionId[]) loadLottie(faceAnimation(id)).catch(() => {})
  }, [faces])
  const more = popInProps(entrance ? owned.length : undefined)
  return (
    <Scroller className="flex">
      <div className="mx-auto flex items-center gap-1">
        {owned.map((id, k) => (
          <FaceButton key={id} id={id} onSend={onSend} enterAt={entrance ? k : undefined} />
        ))}
        {owned.length < REACTIONS.length && (
          <span {...more} className={cn('shrink-0', more.className)}>
            <PlainButton
              aria-label={t('quiz.shop.title')}
              className="grid size-11 place-items-center rounded-full border-2 border-current border-dashed opacity-60 transition-transform active:scale-90"
              feel="select"
              onClick={onShop}
            >
              <Plus size={20} strokeWidth={2.5} aria-hidden="true" />
            </PlainButton>
          </span>
        )}
      </div>
    </Scroller>
  )
}
