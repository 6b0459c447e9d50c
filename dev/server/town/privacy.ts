import { isGold } from '../routes/cards'
import type { User, World } from '../world'
import { isFollowing, likesOf } from './bonds'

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

/** A user's privacy settings, as their app has saved them. */
export const privacyOf = ({ me }: User): Partial<Privacy> => (me.settings as { privacy?: Partial<Privacy> } | undefined)?.privacy ?? {}

/** Whether a user's name stays out of the lists of viewers. */
export const isInvisible = (user: User): boolean => privacyOf(user).invisible === true && isGold(user)

/** Whether a user may start a conversation with another one. Friends always may. */
export function mayWriteTo(world: World, writer: User, to: User): boolean {
  const { messageFrom = 'all' } = privacyOf(to)
  if (isFollowing(world, to, writer) && isFollowing(world, writer, to)) return true
  const isLiked = likesOf(world, to).has(writer.id)
  return messageFrom === 'all' || (isLiked && (messageFrom === 'liked' || likesOf(world, writer).has(to.id)))
}
