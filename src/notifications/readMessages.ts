import { SECOND } from '#/lib/time'
import type { ChatThread } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'
import type { NotificationItem } from './notificationItem'
import { seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { routeOwns, usePlace } from './ownership'
import { notificationSpec } from './registry'

/** The notice may come before its message, and is made a moment after it. */
const LAG_MS = 5 * SECOND

/** Whether what a notice tells stands in its conversation: something of theirs from then, or what the person has said since. */
const isThere = ({ last, messages }: ChatThread, at: number) =>
  [last, messages.at(-1), messages.findLast(({ mine }) => !mine)].some((one) => one && one.at >= (one.mine ? at : at - LAG_MS))

/** Whether the person has read what a notice tells: its conversation is before them, or has nothing new. */
function isRead(item: NotificationItem): boolean {
  const { type, params, at } = item
  if (notificationSpec(type).channel !== 'messages' || !params.threadId) return false
  if (!document.hidden && routeOwns(`/messages/${params.threadId}`)) return true
  const thread = useMessages.getState().threads.find(({ id }) => id === Number(params.threadId))
  return type === 'message.new' && thread?.unread === 0 && isThere(thread, at)
}

let isDue = false
/** After what is under way, such as the server's count with a notice. */
function seeRead(): void {
  if (isDue) return
  isDue = true
  queueMicrotask(() => {
    isDue = false
    const read = useNotificationsStore.getState().feed.filter((item) => !item.seen && isRead(item))
    if (read.length) seeNotifications(read.map(({ id }) => id))
  })
}

let isWatching = false

/** From now on no message that was read stands among the notices as news. */
export function watchReadMessages(): void {
  if (isWatching) return
  isWatching = true
  useMessages.subscribe(({ threads }, before) => threads === before.threads || seeRead())
  useNotificationsStore.subscribe(({ feed }, before) => feed === before.feed || seeRead())
  usePlace.subscribe(seeRead)
  document.addEventListener('visibilitychange', seeRead)
  seeRead()
}
