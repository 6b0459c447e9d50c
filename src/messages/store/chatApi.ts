import { apiRequest } from '#/core/net/apiClient'
import { type Fields, fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import {
  type ApiConversation,
  type ApiMessage,
  attachReplies,
  type ChatGame,
  type ChatMessage,
  type ChatThread,
  toChatMessage,
  toThread,
} from '#/messages/records'

/** How many conversations one may begin in a day, as the server counts them. Null: without a limit. */
export interface ChatCap {
  cap: number | null
  left: number | null
  /** When the count begins anew. */
  resetsAt: number
}

export function readChatCap(meta: unknown): ChatCap | null {
  const { cap, left, resets_at } = fieldsOf(fieldsOf(meta).chat_cap)
  const resetsAt = numberOf(resets_at)
  return resetsAt === null ? null : { cap: numberOf(cap), left: numberOf(left), resetsAt }
}

const place = (id: number, rest = '') => `/conversations/${id}${rest}`

const READ_WAIT_MS = 30_000
/** Gives up on a connection that died on the way, so that it can be tried again. */
const read = (path: string) => apiRequest(path, { signal: AbortSignal.timeout(READ_WAIT_MS) })

/** A reply without the message is no answer: what was asked for may not have happened. */
function messageOf(reply: unknown): ApiMessage {
  const { data } = fieldsOf(reply)
  if (numberOf(fieldsOf(data).id) === null) throw new Error('chat: the reply holds no message')
  return data as ApiMessage
}

const LIST_SIZE = 50

export interface ConversationList {
  rows: ApiConversation[]
  cap: ChatCap | null
  /** Whoever isn't in the rows has no conversation any more. */
  complete: boolean
  /** Where the list goes on; null: it doesn't. */
  more: string | null
}

const rowsOf = (reply: unknown) => listOf<ApiConversation>(fieldsOf(reply).data, 'object') ?? []
const cursorOf = (reply: unknown) => textOf(fieldsOf(fieldsOf(reply).meta).cursor)

/** The conversations, newest first. The archived ones come after the others, and nobody misses them when their list fails. */
export async function listConversations(archived: boolean): Promise<ConversationList> {
  const archive = archived ? read(`/conversations?archived=1&limit=${LIST_SIZE}`).then(rowsOf, () => null) : null
  const reply = await read(`/conversations?limit=${LIST_SIZE}`)
  const lists = [rowsOf(reply), await archive]
  const rows = new Map<number, ApiConversation>()
  for (const row of lists.flatMap((list) => list ?? [])) if (!rows.has(row.id)) rows.set(row.id, row)
  const complete = lists.every((list) => list && list.length < LIST_SIZE)
  return { rows: [...rows.values()], cap: readChatCap(fieldsOf(reply).meta), complete, more: cursorOf(reply) }
}

/** The next of a list that was too long. */
export async function listMore(cursor: string): Promise<ConversationList> {
  const reply = await read(`/conversations?${new URLSearchParams({ limit: String(LIST_SIZE), cursor })}`)
  return { rows: rowsOf(reply), cap: null, complete: false, more: cursorOf(reply) }
}

export interface MessagesPage {
  /** Oldest first. */
  messages: ChatMessage[]
  /** Where the older ones go on; null: there are none. */
  older: string | null
}

interface PageOptions {
  limit?: number
  cursor?: string | null
  /** The number of a message. */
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
  const reply = await read(place(id, `/messages?${query}`))
  const messages = (listOf<ApiMessage>(fieldsOf(reply).data, 'object') ?? [])
    .map((message) => toChatMessage(message, myId, theirReadUpTo))
    .reverse()
  return { messages: attachReplies(messages), older: cursorOf(reply) }
}

/** A conversation with its newest messages. Null when it can't be had. */
export async function fetchConversation(id: number, myId: number): Promise<ChatThread | null> {
  try {
    const { data } = fieldsOf(await read(place(id)))
    const conversation = data as ApiConversation
    const readUpTo = conversation.their_read_up_to ?? null
    const { messages, older } = await fetchMessagesPage(id, myId, readUpTo)
    const thread = toThread(conversation, messages)
    return thread && { ...thread, older, theirReadUpTo: readUpTo }
  } catch {
    return null
  }
}

export async function createConversationWith(userId: number): Promise<{ conversation: ApiConversation; cap: ChatCap | null }> {
  const { data, meta } = fieldsOf(await apiRequest(`/conversations/with/${userId}`, { method: 'POST', once: true }))
  if (numberOf(fieldsOf(data).id) === null) throw new Error('chat: the reply holds no conversation')
  return { conversation: data as ApiConversation, cap: readChatCap(meta) }
}

/** What every attempt to send a message carries. */
export interface Letter {
  threadId: number
  /** Also the key of every attempt, so that the server stores the message once. */
  clientId: string
  replyId?: number
}

const TEXT_WAIT_MS = 30_000
const FILE_WAIT_MS = 240_000

async function postMessage({ threadId, clientId }: Letter, content: { json: Fields } | { body: FormData }): Promise<ApiMessage> {
  // A connection that died on the way would hold up all that is written after it.
  const signal = AbortSignal.timeout('body' in content ? FILE_WAIT_MS : TEXT_WAIT_MS)
  return messageOf(await apiRequest(place(threadId, '/messages'), { method: 'POST', idempotencyKey: clientId, signal, ...content }))
}

const envelope = ({ clientId, replyId }: Letter) => ({ client_id: clientId, reply_to: replyId })

export const postTextMessage = (letter: Letter, text: string): Promise<ApiMessage> =>
  postMessage(letter, { json: { kind: 'text', text, ...envelope(letter) } })

export const postGameMessage = (letter: Letter, { game, state, inviteId }: ChatGame): Promise<ApiMessage> =>
  postMessage(letter, { json: { kind: 'game', payload: { game, state, invite_id: inviteId }, ...envelope(letter) } })

export const postStickerMessage = (letter: Letter, set: string, code: string): Promise<ApiMessage> =>
  postMessage(letter, { json: { kind: 'sticker', payload: { set, code }, ...envelope(letter) } })

interface Parcel {
  kind: 'voice' | 'photo' | 'post'
  file?: Blob
  payload?: Record<string, string | number | number[] | null | undefined>
  text?: string
}

export function postMultipartMessage(letter: Letter, { kind, file, payload = {}, text }: Parcel): Promise<ApiMessage> {
  const body = new FormData()
  body.append('kind', kind)
  body.append('client_id', letter.clientId)
  if (text) body.append('text', text)
  if (letter.replyId) body.append('reply_to', String(letter.replyId))
  if (file) body.append('file', file, kind === 'voice' ? 'voice.webm' : 'photo.jpg')
  for (const [key, value] of Object.entries(payload))
    if (Array.isArray(value)) for (const [k, item] of value.entries()) body.append(`payload[${key}][${k}]`, String(item))
    else if (value != null) body.append(`payload[${key}]`, String(value))
  return postMessage(letter, { body })
}

export async function postReadMark(id: number, upTo: number): Promise<void> {
  await apiRequest(place(id, '/read'), { method: 'POST', json: { up_to: upTo } })
}

/** Tells the other one that the person writes or speaks, or no longer does. Nobody misses it when it fails. */
export async function sendTyping(id: number, on: boolean, kind: 'text' | 'voice' = 'text'): Promise<void> {
  try {
    await apiRequest(place(id, '/typing'), { method: 'POST', json: kind === 'voice' ? { on, what: kind } : { on } })
  } catch {
    // it is over before it could be tried again
  }
}

/** `key` makes a repeated call the same deed. */
export const patchMessage = async (id: number, messageId: string, text: string, key?: string): Promise<ApiMessage> =>
  messageOf(await apiRequest(place(id, `/messages/${messageId}`), { method: 'PATCH', json: { text }, idempotencyKey: key }))

export async function deleteServerMessage(id: number, messageId: string, key?: string): Promise<void> {
  await apiRequest(place(id, `/messages/${messageId}`), { method: 'DELETE', idempotencyKey: key })
}

/** The same emoji again takes it back. */
export const postReaction = async (id: number, messageId: string, emoji: string, key?: string): Promise<ApiMessage> =>
  messageOf(await apiRequest(place(id, `/messages/${messageId}/react`), { method: 'POST', json: { emoji }, idempotencyKey: key }))

export async function patchConversation(id: number, fields: { muted: boolean } | { archived: boolean }): Promise<void> {
  await apiRequest(place(id), { method: 'PATCH', json: fields })
}

export async function deleteConversation(id: number): Promise<void> {
  await apiRequest(place(id), { method: 'DELETE' })
}
