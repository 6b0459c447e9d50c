import { MovingFace } from '#/ui/kit/MovingFace'
import { faceAnimation, facePicture, isReaction, REACTION_EMOJI } from './gameReactions'

interface ReactionFaceProps {
  id: string
  /** Each new value that isn't empty moves the face once. */
  beat?: unknown
  /** Gives the size, and a text size for the emoji that stands in for a missing picture. */
  className?: string
}

/** A face that players throw at the table, as decoration. `scripts/reactions.mjs` draws them. */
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
