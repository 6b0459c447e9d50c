import { serverNow } from '#/core/clock/serverClock'
import { fieldsOf, textOf } from '#/lib/readFields'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import type { PushMessage } from './pushPlugin'
import { isKnownType } from './registry'

/** The notification that a push contains. Null if there is none, or if this version doesn't know its type. */
export function parsePushNotification({ id, title, body, data = {} }: PushMessage): NotificationItem | null {
  if (!isKnownType(data.type)) return null
  let params: unknown
  try {
    params = JSON.parse(textOf(data.params) ?? '{}')
  } catch {
    return null
  }
  return normalizeNotification({
    id: textOf(data.id) ?? textOf(id) ?? `${data.type}:${serverNow()}`,
    type: data.type,
    params: fieldsOf(params),
    at: Number(data.at) || serverNow(),
    seen: false,
    // The push's own text, for an item that should name a person but doesn't.
    data: { title, body },
  })
}
