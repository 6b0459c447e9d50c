import { writtenText } from '#/core/i18n/bilingual'
import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { type ChatMessage, type ChatThread, type KnownThread, storedParts } from '#/messages/records'
import { storedPerson } from '#/people/person'
import { newestIn } from '../receive/merge'

/** Number of messages per conversation that are stored for the next start. */
const MAX_KEPT = 80

const threads = openDatabase('kv-chat', 'threads')

/** A conversation as it is stored: with only the newest messages, and with the other user offline. */
export function trimForCache({ older, person, messages, ...rest }: KnownThread) {
  const thread = { ...rest, person: { ...person, online: false, lastSeenMin: null }, messages: messages.slice(-MAX_KEPT) }
  // The cursor would skip the messages cut off here. Without it, older messages are found by the oldest stored one.
  return messages.length > MAX_KEPT || older === undefined ? thread : { ...thread, older }
}

const keyOf = (userId: number, threadId: number) => `${userId}:${threadId}`
const rangeOf = (userId: number) => IDBKeyRange.bound(`${userId}:`, `${userId}:\uffff`)

/** Where the time is stored at which the list of conversations was last read to its end. */
const listKey = (userId: number) => `${userId}:list`

const isSound = ({ id, at }: Partial<ChatMessage>) => typeof id === 'string' && typeof at === 'number'

/** Earlier versions of the app stored texts in both languages. */
const readMessage = (message: ChatMessage) =>
  typeof message.text === 'string' ? message : storedParts({ ...message, text: writtenText(message.text) })

/** Drops damaged records. They are loaded again from the server. */
function readThread(value: unknown): KnownThread[] {
  const thread = fieldsOf(value) as Partial<ChatThread>
  // Earlier versions of the app stored only `unread`, and counted each message as it arrived.
  const { id, person, unread = 0 } = thread
  const messages = listOf<ChatMessage>(thread.messages, 'object')
  if (typeof id !== 'number' || !messages || !person || !listOf(person.photos, 'string')) return []
  const known = {
    ...(thread as KnownThread),
    person: storedPerson(person),
    messages: messages.every(isSound) ? messages.map(readMessage) : [],
  }
  return [{ ...known, unseen: known.unseen ?? unread, countedUpTo: known.countedUpTo ?? newestIn(known) }]
}

interface ChatCache {
  threads: KnownThread[]
  /** When the server's list was last read to its end, in epoch ms. */
  listReadAt: number | null
}

/** A user's stored conversations. */
export async function readChatCache(userId: number): Promise<ChatCache> {
  if (typeof indexedDB === 'undefined') return { threads: [], listReadAt: null }
  const found = new Map(await threads.read(rangeOf(userId)))
  return { threads: [...found.values()].flatMap(readThread), listReadAt: numberOf(fieldsOf(found.get(listKey(userId))).readAt) }
}

/** Returns false if there was no room. */
export async function writeChatCache(
  userId: number,
  changed: readonly KnownThread[],
  removed: readonly number[],
  listReadAt: number | null = null,
): Promise<boolean> {
  if (!changed.length && !removed.length && listReadAt === null) return true
  const list: [string, object][] = listReadAt === null ? [] : [[listKey(userId), { readAt: listReadAt }]]
  return threads.write(
    [...changed.map((thread): [string, object] => [keyOf(userId, thread.id), trimForCache(thread)]), ...list],
    removed.map((id) => keyOf(userId, id)),
  )
}

/** Removes the conversations of other users from this phone. */
export const dropOthersCache = async (userId: number): Promise<unknown> =>
  typeof indexedDB === 'undefined'
    ? undefined
    : threads.write([], [IDBKeyRange.upperBound(`${userId}:`, true), IDBKeyRange.lowerBound(`${userId}:\uffff`, true)])
