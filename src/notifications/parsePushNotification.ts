import { serverNow } from '#/core/net/serverClock'
import { fieldsOf, textOf } from '#/lib/readFields'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import type { PushMessage } from './pushPlugin'
import { isKnownType } from './registry'

/** The item that a push brings. Null where it brings none, or one of a kind that this app doesn't know. */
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
    // For what lacks a person, the words that came along.
    data: { title, body },
  })
}
