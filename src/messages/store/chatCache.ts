import { openDatabase } from '#/lib/openDatabase'
import type { ChatMessage, ChatThread } from '#/messages/records'

/** Messages of a conversation that are kept for the next start. */
const MOST_KEPT = 80

const threads = openDatabase('kv-chat', 'threads')

const isKept = ({ state, voice }: ChatMessage) => !state && !voice?.src.startsWith('blob:')

/** A thread as it is kept: without what waits to be sent, which the outbox keeps, and no longer than one reads at once. */
export function trimForCache({ older, ...thread }: ChatThread): ChatThread {
  const settled = thread.messages
    .filter(isKept)
    .map((message) => (message.voice?.blob ? { ...message, voice: { ...message.voice, blob: undefined } } : message))
  const messages = settled.slice(-MOST_KEPT)
  // Where the older ones go on is found by the oldest that is kept.
  return settled.length > MOST_KEPT || older === undefined ? { ...thread, messages } : { ...thread, messages, older }
}

const keyOf = (userId: number, threadId: number) => `${userId}:${threadId}`
const rangeOf = (userId: number) => IDBKeyRange.bound(`${userId}:`, `${userId}:\uffff`)

const isThread = (value: unknown): value is ChatThread => {
  const { id, messages } = (value ?? {}) as Partial<ChatThread>
  return typeof id === 'number' && Array.isArray(messages)
}

/** A person's conversations as they were last kept. */
export async function readChatCache(userId: number): Promise<ChatThread[]> {
  if (typeof indexedDB === 'undefined') return []
  return (await threads.read(rangeOf(userId))).map(([, value]) => value).filter(isThread)
}

export async function writeChatCache(userId: number, changed: readonly ChatThread[], removed: readonly number[]): Promise<void> {
  if (!changed.length && !removed.length) return
  await threads.write(
    changed.map((thread) => [keyOf(userId, thread.id), trimForCache(thread)]),
    removed.map((id) => keyOf(userId, id)),
  )
}

/** Removes what other people have left on this phone. */
export const dropOthersCache = (userId: number): Promise<void> =>
  typeof indexedDB === 'undefined'
    ? Promise.resolve()
    : threads.write([], [IDBKeyRange.upperBound(`${userId}:`, true), IDBKeyRange.lowerBound(`${userId}:\uffff`, true)])
