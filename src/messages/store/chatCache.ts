import { openDatabase } from '#/lib/openDatabase'
import { type Fields, fieldsOf, listOf, numberOf } from '#/lib/readFields'
import type { ChatMessage, ChatThread } from '#/messages/records'
import type { ListPlace } from './chatApi'

/** Messages of a conversation that are kept for the next start. */
const MOST_KEPT = 80

const threads = openDatabase('kv-chat', 'threads')

const isKept = ({ state, voice }: ChatMessage) => !state && !voice?.src.startsWith('blob:')

/**
 * A thread as it is kept: without what waits to be sent, which the outbox keeps, no longer than one reads at once, and with nobody in it who
 * seems to be here now.
 */
export function trimForCache({ older, person, ...rest }: ChatThread): ChatThread {
  const thread = { ...rest, person: { ...person, online: false, lastSeenMin: null } }
  const settled = thread.messages
    .filter(isKept)
    .map((message) => (message.voice?.blob ? { ...message, voice: { ...message.voice, blob: undefined } } : message))
  const messages = settled.slice(-MOST_KEPT)
  // Where the older ones go on is found by the oldest that is kept.
  return settled.length > MOST_KEPT || older === undefined ? { ...thread, messages } : { ...thread, messages, older }
}

const keyOf = (userId: number, threadId: number) => `${userId}:${threadId}`
const rangeOf = (userId: number) => IDBKeyRange.bound(`${userId}:`, `${userId}:\uffff`)

/** How far the list of conversations has been read. */
export interface ListMark {
  /** When it was last read to its end. */
  readAt: number | null
  /** Where reading goes on; null: it hasn't begun since. */
  left: ListPlace[] | null
}

/** It stands beside the conversations. */
const listKey = (userId: number) => `${userId}:list`

const readPlace = ({ archived, cursor }: Fields): ListPlace | null =>
  typeof cursor === 'string' ? { archived: archived === true, cursor } : null
const readMark = ({ readAt, left }: Fields): ListMark => ({ readAt: numberOf(readAt), left: listOf(left, readPlace) })

const isSound = ({ id, text, at }: Partial<ChatMessage>) =>
  typeof id === 'string' && typeof text?.fa === 'string' && typeof text.en === 'string' && typeof at === 'number'

/** What is damaged is asked for anew. */
function readThread(value: unknown): ChatThread[] {
  const thread = fieldsOf(value) as Partial<ChatThread>
  const { id, person, messages } = thread
  if (typeof id !== 'number' || !Array.isArray(messages) || typeof person?.name?.fa !== 'string' || !Array.isArray(person.photos)) return []
  return [{ ...(thread as ChatThread), messages: messages.every(isSound) ? messages : [] }]
}

interface ChatCache {
  threads: ChatThread[]
  list: ListMark
}

/** A person's conversations as they were last kept. */
export async function readChatCache(userId: number): Promise<ChatCache> {
  if (typeof indexedDB === 'undefined') return { threads: [], list: readMark({}) }
  const found = new Map(await threads.read(rangeOf(userId)))
  return { threads: [...found.values()].flatMap(readThread), list: readMark(fieldsOf(found.get(listKey(userId)))) }
}

/** False: there was no room for it. */
export async function writeChatCache(
  userId: number,
  changed: readonly ChatThread[],
  removed: readonly number[],
  mark: ListMark | null = null,
): Promise<boolean> {
  if (!changed.length && !removed.length && !mark) return true
  const list: [string, object][] = mark ? [[listKey(userId), mark]] : []
  return threads.write(
    [...changed.map((thread): [string, object] => [keyOf(userId, thread.id), trimForCache(thread)]), ...list],
    removed.map((id) => keyOf(userId, id)),
  )
}

/** Removes what other people have left on this phone. */
export const dropOthersCache = async (userId: number): Promise<unknown> =>
  typeof indexedDB === 'undefined'
    ? undefined
    : threads.write([], [IDBKeyRange.upperBound(`${userId}:`, true), IDBKeyRange.lowerBound(`${userId}:\uffff`, true)])
