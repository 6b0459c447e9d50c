import type { User, World } from '../world'
import { likesOf } from './bonds'

interface Privacy {
  hidden: boolean
  ageHidden: boolean
  distanceHidden: boolean
  birthdayHidden: boolean
  lastSeen: 'everyone' | 'nobody'
  messageFrom: 'all' | 'mutual' | 'liked'
  invisible: boolean
  web: boolean
  readReceipts: boolean
}

/** What a person lets others see and do, as their app has set it. */
export const privacyOf = ({ me }: User): Partial<Privacy> => (me.settings as { privacy?: Partial<Privacy> } | undefined)?.privacy ?? {}

/** Whether somebody may begin a conversation with them. */
export function mayWriteTo(world: World, writer: User, to: User): boolean {
  const { messageFrom = 'all' } = privacyOf(to)
  const isLiked = likesOf(world, to).has(writer.id)
  return messageFrom === 'all' || (isLiked && (messageFrom === 'liked' || likesOf(world, writer).has(to.id)))
}
