import { serverNow } from '#/core/clock/serverClock'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { orElse } from '#/lib/rethrowBug'
import type { ChatMessage } from '#/messages/records'
import { fetchMessagesPage } from '../chatApi'
import { chatUserId } from '../chatUserId'
import { deletedUpTo, noteDeletedUpTo } from '../deletedThreads'
import { serverId } from '../receive/merge'
import { changeThread, keepThread, threadById } from '../threads'
import { deleteIfWithdrawn } from './messageChanges'

type Choice = 'muted' | 'archived' | 'deleted'

interface ThreadChange {
  id: number
  what: Choice
  on: boolean
  /** For a deletion: when the user chose it, if the messages weren't on this phone. */
  at?: number
}
const nameOf = ({ id, what }: Pick<ThreadChange, 'id' | 'what'>) => `${what} ${id}`

/**
 * The user's changes to a conversation apply at once. The requests are sent one after another, so that a hundred of them don't flood the
 * server.
 */
const threadChanges = queuedWrite<ThreadChange>('thread.wish', {
  // `applyList` adds what a list lacks.
  changes: [],
  waitsForRestriction: true,
  dedupeKey: nameOf,
  call: ({ id, what, on }) => {
    const path = `/conversations/${id}`
    return what === 'deleted' ? { method: 'DELETE', path } : { method: 'PATCH', path, json: { [what]: on } }
  },
  // The server deletes everything that it has by then. If a message arrived after the user's tap, nothing is deleted there, and this phone
  // shows the new message.
  isStillValid: async (change) => change.what !== 'deleted' || !(await hasNewMessages(change)),
  onSuccess: ({ id, what }) => {
    if (what === 'deleted') void keepReceived(id)
  },
  onRefused: ({ id, what, on }) => what !== 'deleted' && changeThread(id, (thread) => ({ ...thread, [what]: !on })),
})

/** Messages that arrived while the deletion was being sent were deleted with the rest. Those that this phone has received stay here. */
async function keepReceived(id: number): Promise<void> {
  if (!threadById(id)?.messages.length) return
  const release = keepThread(id)
  const page = await fetchMessagesPage(id, chatUserId(), null).catch(orElse(null))
  const remainingIds = new Set(page?.messages.map((message) => message.id))
  const withLocalId = (message: ChatMessage) =>
    serverId(message) && !remainingIds.has(message.id) ? { ...message, id: `them-${message.id}` } : message
  if (page) changeThread(id, (thread) => ({ ...thread, messages: thread.messages.map(withLocalId) }))
  release()
}

export const queueThreadChange = (change: ThreadChange): void => void threadChanges.enqueue(change)

/** `upTo`: the newest message, or null if the conversation isn't on this phone. */
export function queueThreadDeletion(id: number, upTo: number | null): void {
  if (upTo !== null) noteDeletedUpTo(id, upTo)
  queueThreadChange({ id, what: 'deleted', on: true, at: upTo === null ? serverNow() : undefined })
}

async function hasNewMessages({ id, at: deletedAt }: ThreadChange): Promise<boolean> {
  const upTo = deletedUpTo(id) ?? Number.POSITIVE_INFINITY
  const { messages } = await fetchMessagesPage(id, chatUserId(), null)
  const isNewer = ({ id: messageId, at }: ChatMessage) => (deletedAt ? at > deletedAt : Number(messageId) > upTo)
  // Once the conversation is deleted, withdrawn messages can't be found any more, and the other user would keep them.
  const left = messages.filter((message) => !deleteIfWithdrawn(id, message))
  return left.some((message) => isNewer(message) && !message.deleted)
}

/** The user's choices that a response from this time may lack. */
export function choicesSince(requestedAt: number): (id: number, what: Choice) => boolean | undefined {
  const made = new Map(threadChanges.newerThan(requestedAt).map(({ data }) => [nameOf(data), data.on]))
  return (id, what) => made.get(nameOf({ id, what }))
}

/** Sends pending deletions now, because later they would also delete new messages. */
export async function sendThreadDeletions(): Promise<void> {
  if (threadChanges.pending().some(({ data }) => data.what === 'deleted')) await threadChanges.send()
}
