import { routeForLink } from '#/core/links/deepLinks'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { navigateTo } from './navigateTo'
import { type NotificationItem, notifActor } from './notificationItem'
import { notificationSpec } from './registry'

/** The screen for a notification's subject; null if it has none. */
export function routeOf({ type, params }: Pick<NotificationItem, 'type' | 'params'>): string | null {
  const link = notificationSpec(type).link(params)
  return link && routeForLink(link)
}

/**
 * Opens the target of a tapped notification. If its own text offered what happens there, the tap counts as consent. A link sent along could
 * come from anyone, so the user is asked first.
 */
export const openDestination = (item: Pick<NotificationItem, 'type' | 'params'> | null, path: string): void =>
  navigateTo(path, item !== null && routeOf(item) === path)

/** Longest time that a user waits after a tap before a fallback opens. */
const TIMEOUT_MS = 3000

const conversationWith = async (person: number): Promise<number | null> => (await openThreadWith(person)).id

/** The list, which also shows notifications without a screen of their own. */
const LIST = '/notifications'

/**
 * The target of a tap, which is the same wherever the notification is shown. It depends on the notification's subject; a push's `link`
 * counts only if there is none. Some types open the conversation with their person, which may have to be created first. If that fails or
 * takes too long, the subject's own screen opens.
 */
export async function destinationOf(item: Pick<NotificationItem, 'type' | 'params'>, link?: string): Promise<string | null> {
  const person = notificationSpec(item.type).opensChat && notifActor(item)?.id
  if (person) {
    const tooLong = new Promise<null>((resolve) => setTimeout(resolve, TIMEOUT_MS, null))
    const id = await Promise.race([conversationWith(person).catch(() => null), tooLong])
    if (id !== null) return `/messages/${id}`
  }
  const route = routeOf(item)
  return route && route !== LIST ? route : (routeForLink(link ?? '') ?? route)
}
