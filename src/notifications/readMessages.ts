import { onVisibilityChange } from '#/lib/foreground'
import { textOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { wasDeletedSince } from '#/messages/store/deletedThreads'
import { useMessages } from '#/messages/store/messagesStore'
import { threadById } from '#/messages/store/threads'
import type { NotificationItem } from './notificationItem'
import { deleteNotifications, seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { clearDeliveredItems, routeOwns, useCurrentPath } from './ownership'
import { cancelNotices, isOpenGame } from './presentNotification'
import { notificationSpec } from './registry'

/** A notification may arrive before its message, and is created a moment after it. */
const LAG_MS = 5 * SECOND

/**
 * Whether the message of a notification has reached the conversation: it has one from the other user since then, or a later one from this
 * user.
 */
const hasArrived = ({ last, messages }: ChatThread, at: number) =>
  [last, messages.at(-1), messages.findLast(({ mine }) => !mine)].some(
    (message) => message && message.at >= (message.mine ? at : at - LAG_MS),
  )

/** Whether the user looks at the conversation or game that it is about. */
const isOpen = (item: NotificationItem) => !document.hidden && (isOpenGame(item) || routeOwns(`/messages/${item.params.threadId}`))

const isOfConversation = ({ type, params }: NotificationItem) => notificationSpec(type).channel === 'messages' && !!params.threadId

/** Whether the user has read the message of a notification. Other news of a conversation, such as a reaction, is seen once that is open. */
function isRead(item: NotificationItem): boolean {
  if (item.type !== 'message.new') return isOpen(item)
  const thread = threadById(Number(item.params.threadId))
  return thread?.unread === 0 && hasArrived(thread, item.at)
}

/**
 * The change to a notification's message: `deleted`, its new text, or null if the text is still the same. A notification names only the
 * conversation, so the message is found by its time and text.
 */
function messageChange({ type, params, at }: NotificationItem): 'deleted' | { preview: string } | null {
  if (notificationSpec(type).channel === 'messages' && wasDeletedSince(Number(params.threadId), at)) return 'deleted'
  const thread = type === 'message.new' && threadById(Number(params.threadId))
  if (!thread) return null
  const isNear = (message: Pick<ChatMessage, 'mine' | 'at'>) => !message.mine && message.at <= at && message.at >= at - LAG_MS
  const near = thread.messages.filter(isNear)
  if (!near.length) return thread.last?.deleted && isNear(thread.last) ? 'deleted' : null
  const preview = (textOf(params.preview) ?? '').replace(/(…|\.{3})$/, '')
  // The preview of a photo or recording isn't its text, so only its place shows that the notification is about it.
  const isShown = (message: ChatMessage) => (message.kind ? message === near.at(-1) : message.text.startsWith(preview))
  if (near.some((message) => !message.deleted && isShown(message))) return null
  const hasOwnItem = (message: ChatMessage) =>
    useNotificationsStore
      .getState()
      .feed.some((item) => item.type === type && item.params.threadId === params.threadId && item.at >= message.at && item.at < at)
  const edited = near.find((message) => !message.kind && message.editedAt && !message.deleted && !hasOwnItem(message))
  if (edited) return { preview: edited.text }
  return near.some(({ deleted }) => deleted) ? 'deleted' : null
}

/** Removes deleted messages from the notifications, the notice on the screen and the phone's tray, and updates edited ones in the list. */
function applyMessageChanges(): void {
  const changed = useNotificationsStore.getState().feed.flatMap((item) => {
    const change = messageChange(item)
    return change ? { item, change } : []
  })
  if (!changed.length) return
  const gone = changed.flatMap(({ item, change }) => (change === 'deleted' ? item.id : []))
  const reworded = changed.flatMap(({ item, change }) => (change === 'deleted' ? [] : { ...item, params: { ...item.params, ...change } }))
  useNotificationsStore.getState().remove(gone)
  useNotificationsStore.getState().receive(reworded)
  cancelNotices(gone)
  void deleteNotifications(gone)
  void clearDeliveredItems(changed.flatMap(({ item, change }) => (change === 'deleted' ? item : [])))
}

let isDue = false
/** Runs after the current updates, for example after the server's count that comes with a notification. */
function markReadSoon(): void {
  if (isDue) return
  isDue = true
  queueMicrotask(() => {
    try {
      updateNotifications()
    } finally {
      // Not earlier, because the changes made here must not start it again.
      isDue = false
    }
  })
}

function updateNotifications(): void {
  applyMessageChanges()
  const unseen = useNotificationsStore.getState().feed.filter((item) => !item.seen && (isOfConversation(item) || isOpenGame(item)))
  const read = unseen.filter(isRead)
  if (read.length) seeNotifications(read.map(({ id }) => id))
  // A notice would cover the open conversation or game. In other conversations, a push may have arrived before its message.
  cancelNotices(unseen.filter(isOpen).map(({ id }) => id))
}

/** Marks notifications as seen when the user has read their messages or sees their game, and removes notices about what is open. */
export function watchReadMessages(): void {
  useMessages.subscribe(({ threads }, before) => threads === before.threads || markReadSoon())
  useNotificationsStore.subscribe(({ feed }, before) => feed === before.feed || markReadSoon())
  useCurrentPath.subscribe(markReadSoon)
  onVisibilityChange(markReadSoon)
  markReadSoon()
}
