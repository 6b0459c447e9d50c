import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import type { ApiError } from '#/core/net/request/apiErrors'
import { failureOf } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { resetPerUser } from '#/core/storage/persistedStore'
import { MINUTE } from '#/lib/time'
import { addToDraft } from '#/messages/draftsStore'
import { kindInfo, NO_CONTENT } from '#/messages/kinds'
import type { ChatMessage } from '#/messages/records'
import { replaceMessage } from '../receive/merge'
import { wasWithdrawn } from '../send/withdrawn'
import { showActionError } from '../showActionError'
import { changeThread } from '../threads'

/** How long a message can be edited after it was sent. */
export const EDIT_WINDOW_MS = 15 * MINUTE

export const editable = ({ mine, deleted, state, kind, at }: ChatMessage, now = serverNow()): boolean =>
  mine && !deleted && !state && (!kind || !!kindInfo(kind).canEdit) && now - at <= EDIT_WINDOW_MS

/** An edit or deletion of a message that the server has. */
interface Change {
  threadId: number
  id: string
  /** Null: the message is deleted. */
  text: string | null
  at: number
  /** The message before the change, restored if the server refuses. Absent if it was never shown. */
  before?: ChatMessage
}

/** Queued writes, sent as soon as possible, also after a restart. */
const changes = queuedWrite<Change>('message.change', {
  // `acceptMessages` adds what a page lacks.
  changes: [],
  dedupeKey: ({ id }) => id,
  call: ({ threadId, id, text }) => {
    const path = `/conversations/${threadId}/messages/${id}`
    return text === null ? { method: 'DELETE', path } : { method: 'PATCH', path, json: { text } }
  },
  onRefused: undoChange,
  onSettled: () => showPending(),
})

function undoChange({ threadId, text, before }: Change, error: ApiError): void {
  if (!before) return
  const isDeletedElsewhere = error.status === 404
  // The server may have accepted an earlier edit.
  const left = isDeletedElsewhere ? eraseMessage(before) : withChange(before, 0)
  changeThread(threadId, (thread) => replaceMessage(thread, left))
  if (isDeletedElsewhere) return
  if (text !== null) addToDraft(threadId, text)
  showActionError(text === null || editable(before) ? failureOf(error) : 'tooLate')
}

/** Ids of messages whose edit or deletion hasn't reached the server yet. */
export const usePendingChanges = create((): { ids: string[] } => ({ ids: [] }))
resetPerUser(usePendingChanges)
const showPending = (): void => usePendingChanges.setState({ ids: changes.pending().map(({ data }) => data.id) })
showPending()

export function queueMessageChange(change: Change): void {
  // A later change replaces the earlier one, whose `before` is still what the server has.
  const earlier = changes.pending().find(({ data }) => data.id === change.id)?.data
  void changes.enqueue({ ...change, before: earlier?.before ?? change.before })
  showPending()
}
/** Deletes a message that has arrived on the server, if the user withdrew it before. Returns whether they did. */
export function deleteIfWithdrawn(threadId: number, { id, clientId, deleted }: ChatMessage): boolean {
  if (!clientId || !wasWithdrawn(clientId)) return false
  if (!deleted) queueMessageChange({ threadId, id, text: null, at: 0 })
  return true
}

export const eraseMessage = (message: ChatMessage): ChatMessage => ({
  ...message,
  deleted: true,
  text: '',
  kind: undefined,
  reactions: undefined,
  ...NO_CONTENT,
})

/** The server's copy with the user's edit or deletion that it may lack. */
export function withChange(message: ChatMessage, requestedAt: number): ChatMessage {
  const change = changes.newerThan(requestedAt).find(({ data }) => data.id === message.id)?.data
  if (!change || message.deleted) return message
  return change.text === null ? eraseMessage(message) : { ...message, text: change.text, editedAt: change.at }
}

/** Shows the edits and deletions that the server doesn't have yet, in conversations that may lack them. */
export function showMessageChanges(): void {
  for (const { data } of changes.pending())
    changeThread(data.threadId, (thread) => {
      const message = thread.messages.find(({ id }) => id === data.id)
      return message ? replaceMessage(thread, withChange(message, performance.now())) : thread
    })
}
