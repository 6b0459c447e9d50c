import { onForeground } from '#/lib/foreground'
import { textOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import type { NotificationItem } from './notificationItem'
import { deleteNotifications, seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { clearDeliveredItems, routeOwns, usePlace } from './ownership'
import { callOffNotices } from './presentNotification'
import { notificationSpec } from './registry'

/** A notification may arrive before its message, and is created a moment after it. */
const LAG_MS = 5 * SECOND

/**
 * Whether the message of a notification has reached the conversation: it has one from the other user since then, or a later one from this
 * user.
 */
const isThere = ({ last, messages }: ChatThread, at: number) =>
  [last, messages.at(-1), messages.findLast(({ mine }) => !mine)].some((one) => one && one.at >= (one.mine ? at : at - LAG_MS))

/** Whether the user has read the message of a notification: its conversation is open, or has nothing unread. */
function isRead(item: NotificationItem): boolean {
  const { type, params, at } = item
  if (notificationSpec(type).channel !== 'messages' || !params.threadId) return false
  if (!document.hidden && routeOwns(`/messages/${params.threadId}`)) return true
  const thread = useMessages.getState().threads.find(({ id }) => id === Number(params.threadId))
  return type === 'message.new' && thread?.unread === 0 && isThere(thread, at)
}

/**
 * Whether the message of a notification was deleted. A notification names only the conversation, so the message is found by its time and
 * text.
 */
function isDeleted({ type, params, at }: NotificationItem): boolean {
  const thread = type === 'message.new' && useMessages.getState().threads.find(({ id }) => id === Number(params.threadId))
  if (!thread) return false
  const isNear = (one: Pick<ChatMessage, 'mine' | 'at'>) => !one.mine && one.at <= at && one.at >= at - LAG_MS
  const near = thread.messages.filter(isNear)
  const preview = (textOf(params.preview) ?? '').replace(/(…|\.{3})$/, '')
  const isLeft = near.some(({ deleted, kind, text }) => !deleted && (kind !== undefined || text.fa.startsWith(preview)))
  return near.length ? !isLeft && near.some(({ deleted }) => deleted) : !!thread.last?.deleted && isNear(thread.last)
}

/** Removes deleted messages from the notifications, from the notice on the screen and from the phone's tray. */
function removeDeleted(): void {
  const ids = useNotificationsStore.getState().feed.flatMap((item) => (isDeleted(item) ? item.id : []))
  if (!ids.length) return
  useNotificationsStore.getState().remove(ids)
  callOffNotices(ids)
  void deleteNotifications(ids)
  void clearDeliveredItems(ids)
}

let isDue = false
/** Runs after the current updates, for example after the server's count that comes with a notification. */
function seeRead(): void {
  if (isDue) return
  isDue = true
  queueMicrotask(() => {
    isDue = false
    removeDeleted()
    const read = useNotificationsStore.getState().feed.filter((item) => !item.seen && isRead(item))
    if (read.length) seeNotifications(read.map(({ id }) => id))
  })
}

let isWatching = false

/** From now on, notifications about messages that the user has read are marked as seen. */
export function watchReadMessages(): void {
  if (isWatching) return
  isWatching = true
  useMessages.subscribe(({ threads }, before) => threads === before.threads || seeRead())
  useNotificationsStore.subscribe(({ feed }, before) => feed === before.feed || seeRead())
  usePlace.subscribe(seeRead)
  onForeground(seeRead)
  seeRead()
}
