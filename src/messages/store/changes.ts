import { create } from 'zustand'
import type { ApiError } from '#/core/net/apiClient'
import { queuedWrite } from '#/core/net/writeQueue'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import type { ChatMessage } from '#/messages/records'

/** An edit or deletion of a message that the server has. */
export interface Change {
  threadId: number
  id: string
  /** Null: the message is deleted. */
  text: string | null
  at: number
  /** The message before the change, restored if the server refuses. Absent if it was never shown. */
  before?: ChatMessage
}

interface ChangeCallbacks {
  done: (change: Change, reply: unknown) => void
  refused: (change: Change, error: ApiError) => void
}
let callbacks: ChangeCallbacks | null = null
/** Registers the callbacks of the store that shows the changes. */
export const provideChangeCallbacks = (given: ChangeCallbacks): void => {
  callbacks = given
}

/** Queued writes, sent as soon as possible, also after a restart. */
const changes = queuedWrite<Change>('message.change', {
  dedupeKey: ({ id }) => id,
  call: ({ threadId, id, text }) => {
    const path = `/conversations/${threadId}/messages/${id}`
    return text === null ? { method: 'DELETE', path } : { method: 'PATCH', path, json: { text } }
  },
  onSuccess: (change, reply) => {
    noteChange(change.id)
    callbacks?.done(change, reply)
  },
  onRefused: (change, error) => {
    noteChange(change.id)
    callbacks?.refused(change, error)
  },
  onSettled: () => showWaiting(),
})

const waitingIds = (): string[] => changes.pending().map(({ data }) => data.id)
/** Ids of messages whose edit or deletion hasn't reached the server yet. */
export const usePendingChanges = create((): { ids: string[] } => ({ ids: [] }))
resetPerUser(usePendingChanges)
const showWaiting = () => usePendingChanges.setState({ ids: waitingIds() })
showWaiting()

export function queueMessageChange(change: Change): void {
  // A later change replaces the earlier one, whose `before` is still what the server has.
  const earlier = changes.pending().find(({ data }) => data.id === change.id)?.data
  void changes.enqueue({ ...change, before: earlier?.before ?? change.before })
  showWaiting()
}
export const queueMessageDeletion = (threadId: number, id: string): void => queueMessageChange({ threadId, id, text: null, at: 0 })

export const erased = (message: ChatMessage): ChatMessage => ({
  ...message,
  deleted: true,
  text: '',
  kind: undefined,
  voice: undefined,
  photo: undefined,
  game: undefined,
  post: undefined,
  sticker: undefined,
  reactions: undefined,
})

/** The server's copies with the user's pending changes applied. */
export function withChanges(messages: readonly ChatMessage[]): ChatMessage[] {
  const waiting = new Map(changes.pending().map(({ data }) => [data.id, data]))
  return messages.map((message) => {
    const change = waiting.get(message.id)
    if (!change || message.deleted) return message
    return change.text === null ? erased(message) : { ...message, text: change.text, editedAt: change.at }
  })
}

/** When each message last changed. Copies requested before that are outdated. */
const changedAt = perUserMemory(() => new Map<string, number>())
export const noteChange = (id: string): void => void changedAt().set(id, performance.now())
export const isChangedSince = (id: string, time: number): boolean => (changedAt().get(id) ?? 0) > time
