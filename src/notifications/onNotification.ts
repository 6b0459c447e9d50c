import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf } from '#/lib/readFields'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import type { NotificationType } from './registry'

/** Calls `run` when a notification of this type arrives while the app is open. Returns a function that stops this. */
export function onNotification(type: NotificationType, run: (item: NotificationItem) => unknown): () => void {
  return onRealtimeEvent((_, { name, notification }) => {
    // Uses the server's type. An item with incomplete data is normalized to a notice, but the event has happened all the same.
    if (name === 'notification.new' && fieldsOf(notification).type === type) void run(normalizeNotification(notification))
  })
}
