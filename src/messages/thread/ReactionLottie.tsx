import { MovingFace } from '#/ui/kit/pictures/MovingFace'
import { reactionById, reactionImage, reactionLottie } from './reactionCatalogue'

interface ReactionFaceProps {
  id: string
  /** In px. */
  size: number
  /** Each new truthy value plays the animation once. */
  play?: unknown
  /** In ms. */
  delay?: number
  /** Its scale during the animation. */
  grow?: number
  className?: string
}

/** The picture of a reaction to a message. */
export const ReactionLottie = ({ id, ...look }: ReactionFaceProps) =>
  reactionById(id) ? <MovingFace picture={reactionImage(id)} animation={reactionLottie(id)} {...look} /> : null
