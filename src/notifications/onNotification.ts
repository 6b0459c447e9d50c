import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf } from '#/lib/readFields'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import type { NotificationType } from './registry'

/** Runs when news of this kind arrives while the app is open. Gives what ends it. */
export function onNotification(type: NotificationType, run: (item: NotificationItem) => unknown): () => void {
  return onRealtimeEvent((_, { name, notification }) => {
    // By the server's word: one that lacks what its sentence needs has happened all the same.
    if (name === 'notification.new' && fieldsOf(notification).type === type) void run(normalizeNotification(notification))
  })
}
