import type { RefObject } from 'react'
import { ensureSettingSent } from '#/account/settingsSync'
import { writeForEach } from '#/core/net/writing/storedWrites'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { SECOND } from '#/lib/time'
import { CHAT_SETTINGS } from '#/messages/chatSettingsStore'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { countUnread, hasUnseen, newestIn, newestServerId, withReadUpTo } from '../receive/merge'
import type { ThreadActions } from '../state'
import { changeThread, changeThreads, threadById } from '../threads'

/*
 * Messages count as read when the user has seen them, and their sender is told. So every read mark is sent from here:
 *
 * - `useReadMark`, for an open conversation: its messages have loaded, it is in front, and its end is in view.
 * - `read` with a time, for an answer to a notice: the user has seen only the message in the notice, or in the phone's tray the last few.
 * - `readMany`, for the inbox: the user says so.
 */

/** Stored at once, because the phone also stores that the user has read the messages. Sent after a pause, and only the newest one. */
const readMarks = queuedWrite<{ id: number; upTo: number }>('thread.read', {
  changes: [],
  waitsForRestriction: true,
  dedupeKey: ({ id }) => id,
  call: ({ id, upTo }) => ({ path: `/conversations/${id}/read`, json: { up_to: upTo } }),
  isStillValid: async ({ id }) => {
    await ensureSettingSent(CHAT_SETTINGS.readReceipts)
    return !threadById(id)?.blocked
  },
  pause: 1.5 * SECOND,
  onRefused: null,
})

const sendMark = (id: number, upTo: number) => upTo > 0 && void readMarks.enqueue({ id, upTo })

export const readMany: ThreadActions['readMany'] = (ids) => {
  const unread = ids.flatMap((id) => threadById(id) ?? []).filter(hasUnseen)
  if (!unread.length) return
  writeForEach(unread, (thread) => sendMark(thread.id, newestIn(thread)))
  const isRead = new Set(unread.map(({ id }) => id))
  changeThreads((threads) => threads.map((thread) => (isRead.has(thread.id) ? withReadUpTo(thread, newestIn(thread)) : thread)))
}

/** The phone's tray has room for this many. They also fit on the screen when the conversation opens, so none of them is missed. */
const MOST_IN_TRAY = 5

export const read: ThreadActions['read'] = (id, shownAt, isInTray = false) => {
  const thread = threadById(id)
  if (!thread || shownAt === undefined) return readMany([id])
  const { last, messages } = thread
  const isLater = ({ mine, at }: Pick<ChatMessage, 'mine' | 'at'>) => !mine && at > shownAt
  // A mark covers all messages before it, so the others would seem read.
  if (countUnread({ ...thread, archived: false }) - messages.filter(isLater).length > (isInTray ? MOST_IN_TRAY : 1)) return
  if (!messages.some(isLater) && !(last && isLater(last))) return readMany([id])
  // Without the user's answer, which is newer than the unread ones.
  changeThread(id, (thread) => withReadUpTo(thread, newestServerId(messages.filter(({ at }) => at <= shownAt))))
  // The user may have read later messages before, and only the last mark is sent.
  sendMark(id, threadById(id)?.readUpTo ?? 0)
}

/** By then, the list has scrolled to the place where it opens. */
const SETTLED_MS = 250

interface OpenThread {
  thread: ChatThread
  hasLoaded: boolean
  isEndInView: boolean
}

/** Marks the messages of an open conversation as read once the user sees them. A sheet, a quiz or the first steps may cover `screen`. */
export function useReadMark(screen: RefObject<Element | null>, { thread, hasLoaded, isEndInView }: OpenThread): void {
  const isInView = hasLoaded && isEndInView && hasUnseen(thread)
  useImpression(screen, isInView ? thread.id : null, () => readMany([thread.id]), SETTLED_MS)
}
