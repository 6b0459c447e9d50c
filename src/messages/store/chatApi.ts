import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, InvalidResponseError, isRefusal } from '#/core/net/request/apiErrors'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { type ChatMessage, type ChatThread, toChatMessage, toThread } from '#/messages/records'
import { type ApiConversation, parseConversation, parseMessage } from '#/messages/wire'

/** How many conversations the user may start per day, as counted by the server. Null: no limit. */
export interface ChatCap {
  cap: number | null
  left: number | null
  /** When the count restarts, in epoch ms. */
  resetsAt: number
}

export function readChatCap(meta: unknown): ChatCap | null {
  const { cap, left, resets_at } = fieldsOf(fieldsOf(meta).chat_cap)
  const resetsAt = numberOf(resets_at)
  return resetsAt === null ? null : { cap: numberOf(cap), left: numberOf(left), resetsAt }
}

const conversationPath = (id: number, rest = '') => `/conversations/${id}${rest}`

function conversationOf(reply: unknown): ApiConversation {
  const conversation = parseConversation(fieldsOf(fieldsOf(reply).data))
  if (!conversation) throw new InvalidResponseError('chat: the reply holds no conversation')
  return conversation
}

const LIST_SIZE = 50

/** Where the next page of a list starts. Archived conversations have their own list. */
export interface ListPlace {
  archived: boolean
  cursor: string
}

export interface ConversationList {
  /** See `requestTimeOf`. */
  requestedAt: number
  rows: ApiConversation[]
  cap: ChatCap | null
  /** The rows contain all conversations. Those that they lack no longer exist. */
  complete: boolean
  more: ListPlace[]
  /** How far back the first page of a list reaches. It contains every conversation with a message since then. */
  reach: { archived: boolean; since: number }[]
}

async function readPage(archived: boolean, cursor?: string): Promise<Omit<ConversationList, 'complete'>> {
  const query = new URLSearchParams({ ...(archived && { archived: '1' }), limit: String(LIST_SIZE), ...(cursor && { cursor }) })
  const reply = fieldsOf(await apiRequest(`/conversations?${query}`, { reads: [] }))
  const next = cursorOf(reply)
  const rows = readList(reply.data, parseConversation)
  // A server may cut a long list without a cursor.
  const isCut = next !== null || rows.length >= LIST_SIZE
  const since = isCut ? Math.min(...rows.flatMap(({ last }) => last?.at ?? [])) : 0
  return {
    requestedAt: requestTimeOf(reply),
    rows,
    cap: readChatCap(reply.meta),
    more: next ? [{ archived, cursor: next }] : [],
    reach: cursor ? [] : [{ archived, since }],
  }
}
const cursorOf = (reply: unknown) => idOf(fieldsOf(fieldsOf(reply).meta).cursor)

/** The conversations, newest first, then the archived ones. If the archived list fails, the result is without it. */
export async function listConversations(archived: boolean): Promise<ConversationList> {
  const [archive, page] = await Promise.all([archived ? readPage(true).catch(orElse(null)) : null, readPage(false)])
  const rows = new Map<number, ApiConversation>()
  for (const row of [...page.rows, ...(archive?.rows ?? [])]) if (!rows.has(row.id)) rows.set(row.id, row)
  const complete = archive !== null && [archive, page].every(({ reach }) => reach.every(({ since }) => since === 0))
  return {
    requestedAt: page.requestedAt,
    rows: [...rows.values()],
    cap: page.cap,
    complete,
    more: [...page.more, ...(archive?.more ?? [])],
    reach: [...page.reach, ...(archive?.reach ?? [])],
  }
}

/** One conversation as in the list. Null: it is gone. */
export async function readListed(id: number): Promise<ApiConversation | null> {
  try {
    const row = conversationOf(await apiRequest(conversationPath(id), { reads: [] }))
    if (!row.last) throw new InvalidResponseError('chat: the reply doesn’t tell whether anything was said')
    return row
  } catch (error) {
    if (error instanceof ApiError && error.status === 404) return null
    throw error
  }
}

/** The next page of a long list. */
export const listMore = async ({ archived, cursor }: ListPlace): Promise<ConversationList> => ({
  ...(await readPage(archived, cursor)),
  complete: false,
})

export interface MessagesPage {
  /** Oldest first. */
  messages: ChatMessage[]
  /** Cursor for older messages; null if there are none. */
  older: string | null
  /** See `requestTimeOf`. */
  requestedAt: number
}

interface PageOptions {
  limit?: number
  cursor?: string | null
  /** Id of a message. Loads the ones before it. */
  before?: number
}

export async function fetchMessagesPage(
  id: number,
  myId: number,
  theirReadUpTo: number | null,
  { limit = 40, cursor, before }: PageOptions = {},
): Promise<MessagesPage> {
  const query = new URLSearchParams({ limit: String(limit) })
  if (cursor) query.set('cursor', cursor)
  else if (before) query.set('before', String(before))
  const reply = await apiRequest(conversationPath(id, `/messages?${query}`), { reads: [] })
  const messages = readList(fieldsOf(reply).data, parseMessage).map((message) => toChatMessage(message, myId, theirReadUpTo))
  return { messages: messages.reverse(), older: cursorOf(reply), requestedAt: requestTimeOf(reply) }
}

/** One message. Undefined: it doesn't exist for this user. */
export async function fetchMessage(threadId: number, messageId: string, myId: number): Promise<ChatMessage | undefined> {
  const { messages } = await fetchMessagesPage(threadId, myId, null, { limit: 1, before: Number(messageId) + 1 })
  return messages.find(({ id }) => id === messageId)
}

/** A conversation with its newest messages. Null: it doesn't exist for this user. */
export async function fetchConversation(id: number, myId: number): Promise<ChatThread | null> {
  try {
    const conversation = conversationOf(await apiRequest(conversationPath(id), { reads: [] }))
    const readUpTo = conversation.their_read_up_to ?? null
    const { messages, older } = await fetchMessagesPage(id, myId, readUpTo)
    const thread = toThread(conversation, messages)
    return thread && { ...thread, older, theirReadUpTo: readUpTo }
  } catch (error) {
    if (isRefusal(error)) return null
    throw error
  }
}

export async function createConversationWith(userId: number): Promise<{ conversation: ApiConversation; cap: ChatCap | null }> {
  const isValidResponse = (reply: unknown) => !!parseConversation(fieldsOf(fieldsOf(reply).data))
  const reply = await apiRequest(`/conversations/with/${userId}`, { method: 'POST', changes: [], once: true, isValidResponse })
  return { conversation: conversationOf(reply), cap: readChatCap(fieldsOf(reply).meta) }
}

/** Tells the other user whether this user is typing or recording. A failure doesn't matter. */
export async function sendTyping(id: number, on: boolean, kind: 'text' | 'voice' = 'text'): Promise<void> {
  try {
    await apiRequest(conversationPath(id, '/typing'), {
      method: 'POST',
      json: kind === 'voice' ? { on, what: kind } : { on },
      fireAndForget: true,
    })
  } catch (error) {
    rethrowBug(error)
    // outdated before a retry could arrive
  }
}
