import { routeForLink } from './deepLinks'
import { type NotificationItem, notifActor } from './notificationItem'
import { notificationSpec } from './registry'

/** The screen that shows what an item is about; null when it doesn't say. */
export function routeOf({ type, params }: Pick<NotificationItem, 'type' | 'params'>): string | null {
  const link = notificationSpec(type).link(params)
  return link && routeForLink(link)
}

/**
 * Where a tap leads. A birthday opens the conversation with its person, which has a number of its own and may have to be begun; who
 * can't be written to is shown.
 */
export async function destinationOf(item: Pick<NotificationItem, 'type' | 'params'>): Promise<string | null> {
  const person = item.type === 'people.birthday' && notifActor(item)?.id
  if (person) {
    const { id } = await (await import('#/messages/store/openThreadWith')).openThreadWith(person)
    if (id !== null) return `/messages/${id}`
  }
  return routeOf(item)
}
