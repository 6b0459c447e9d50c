import { routeForLink } from '#/core/net/deepLinks'
import { openThreadWith } from '#/messages/store/openThreadWith'
import { navigateTo } from './navigateTo'
import { type NotificationItem, notifActor } from './notificationItem'
import { notificationSpec } from './registry'

/** The screen that shows what an item is about; null when it doesn't say. */
export function routeOf({ type, params }: Pick<NotificationItem, 'type' | 'params'>): string | null {
  const link = notificationSpec(type).link(params)
  return link && routeForLink(link)
}

/** Opens where a tapped item leads. What its own sentence offers is agreed to by the tap; a link that came along may be anybody's. */
export const openDestination = (item: Pick<NotificationItem, 'type' | 'params'> | null, path: string): void =>
  navigateTo(path, item !== null && routeOf(item) === path)

/** Who tapped wants to be somewhere by then. */
const PATIENCE_MS = 3000

const conversationWith = async (person: number): Promise<number | null> => (await openThreadWith(person)).id

/** In the list, where what leads nowhere else stands. */
const LIST = '/notifications'

/**
 * Where a tap leads, the same from everywhere: by what the item itself says. Only where that is nothing, a push's own `link` does. Some open
 * the conversation with their person, which has a number of its own and may have to be begun; who can't be written to, or not now, is shown.
 */
export async function destinationOf(item: Pick<NotificationItem, 'type' | 'params'>, link?: string): Promise<string | null> {
  const person = notificationSpec(item.type).hello && notifActor(item)?.id
  if (person) {
    const tooLong = new Promise<null>((resolve) => setTimeout(resolve, PATIENCE_MS, null))
    const id = await Promise.race([conversationWith(person).catch(() => null), tooLong])
    if (id !== null) return `/messages/${id}`
  }
  const own = routeOf(item)
  return own && own !== LIST ? own : (routeForLink(link ?? '') ?? own)
}
