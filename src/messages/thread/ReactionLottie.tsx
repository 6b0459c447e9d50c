import { MovingFace } from '#/ui/kit/MovingFace'
import { reactionById, reactionImage, reactionLottie } from './messageReactions'

interface ReactionFaceProps {
  id: string
  /** In px. */
  size: number
  /** Each new value that isn't empty moves it once. */
  play?: unknown
  /** In ms. */
  delay?: number
  /** How large it becomes while it moves. */
  grow?: number
  className?: string
}

/** A face that answers a message. */
export const ReactionLottie = ({ id, ...look }: ReactionFaceProps) =>
  reactionById(id) ? <MovingFace picture={reactionImage(id)} animation={reactionLottie(id)} {...look} /> : null
