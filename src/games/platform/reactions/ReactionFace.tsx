import { MovingFace } from '#/ui/kit/pictures/MovingFace'
import { faceAnimation, facePicture, isReaction, REACTION_EMOJI } from './gameReactions'

interface ReactionFaceProps {
  id: string
  /** Each new non-empty value plays the animation once. */
  beat?: unknown
  /** Sets the size, and the text size of the emoji that replaces a missing picture. */
  className?: string
}

/** A reaction as decoration. `scripts/reactions.mjs` draws the pictures. */
export const ReactionFace = ({ id, beat, className }: ReactionFaceProps) =>
  isReaction(id) ? (
    <MovingFace
      picture={facePicture(id)}
      animation={faceAnimation(id)}
      play={beat}
      fallback={
        <span aria-hidden="true" className="grid size-full place-items-center leading-none">
          {REACTION_EMOJI[id]}
        </span>
      }
      className={className}
    />
  ) : null
