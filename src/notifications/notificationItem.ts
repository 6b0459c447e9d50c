import { serverNow } from '#/core/clock/serverClock'
import { getLocale } from '#/core/i18n/locale'
import { fieldsOf, numberOf, textOf } from '#/lib/readFields'
import { isBlocked } from '#/people/blocked'
import { readName } from '#/people/readName'
import { isKnownType, type NotificationType, notificationSpec, type Params } from './registry'

export interface NotificationItem {
  id: string
  type: NotificationType
  params: Params
  /** In epoch ms. */
  at: number
  seen: boolean
}

export interface NotificationActor {
  id: number
  name: string
  avatar: string | null
  username: string | null
}

/** The person who caused the notification, if there is one with a name. */
export function notifActor({ params }: Pick<NotificationItem, 'params'>): NotificationActor | null {
  const actor = fieldsOf(params.actor)
  const username = textOf(actor.username)
  const name = readName(actor.name) ?? (username && `@${username}`)
  return name ? { id: numberOf(Number(actor.id)) ?? 0, name, avatar: textOf(actor.avatar), username } : null
}

/** They are about running matches, which continue after a block. */
const OF_MATCHES: readonly NotificationType[] = ['turn.yours', 'game.accepted', 'game.ready']

/** Whether the user has blocked the person who caused the notification, so that it isn't shown. */
export const isFromBlocked = (item: NotificationItem): boolean => isBlocked(notifActor(item)?.id) && !OF_MATCHES.includes(item.type)

/** Whether the event that it announces is over, such as a turn or an invitation. */
export const hasExpired = ({ type, params, at }: NotificationItem, now = serverNow()): boolean =>
  at + (notificationSpec(type).timeout?.(params, at) ?? Number.POSITIVE_INFINITY) <= now

export const notifPostId = ({ params }: Pick<NotificationItem, 'params'>): number | null => numberOf(Number(params.postId)) || null

/** Reads a text, or an object with one text per language. */
function wordsOf(value: unknown): string | null {
  const { [getLocale()]: localized, fa } = fieldsOf(value)
  return textOf(value) ?? textOf(localized) ?? textOf(fa)
}

/** Whether the app itself has a text for the notification. A notice has only the server's. */
const hasText = (type: NotificationType, params: Params): boolean =>
  type !== 'system.notice' && (notificationSpec(type).of === 'app' || notifActor({ params }) !== null)

/**
 * Reads an item from the server's list or from a live event. If the app has no text of its own for it, it becomes a notice with the
 * server's text.
 */
export function normalizeNotification(raw: unknown): NotificationItem {
  const { id, type, params, at, seen, kind, data } = fieldsOf(raw)
  const item = { id: String(id ?? ''), at: numberOf(Number(at)) ?? 0, seen: seen === true }
  const parsedParams = fieldsOf(params)
  if (isKnownType(type) && hasText(type, parsedParams)) return { ...item, type, params: parsedParams }
  const { title, body } = fieldsOf(data)
  const text = wordsOf(body) ?? wordsOf(parsedParams.body)
  // The app has a heading for a notice without a title.
  const heading = wordsOf(title) ?? wordsOf(parsedParams.title) ?? (type === 'system.notice' ? null : textOf(kind)) ?? ''
  return { ...item, type: 'system.notice', params: { title: heading, ...(text && { body: text }) } }
}
