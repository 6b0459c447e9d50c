import { apiRequest, apiUpload } from '#/core/net/request/apiClient'
import { InvalidResponseError } from '#/core/net/request/apiErrors'
import { type Fields, fieldsOf, listOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import type { ChatGame } from '#/messages/records'
import { type ApiMessage, parseMessage } from '#/messages/wire'

/** Sent with every attempt to send a message. */
export interface OutgoingMessage {
  threadId: number
  /** Also the idempotency key of every attempt, so that the server stores the message once. */
  clientId: string
  replyId?: number
}

const pathOf = (threadId: number) => `/conversations/${threadId}/messages`

/** A response without the message doesn't prove that the request succeeded. */
function messageOf(reply: unknown): ApiMessage {
  const message = parseMessage(fieldsOf(fieldsOf(reply).data))
  if (!message) throw new InvalidResponseError('chat: the reply holds no message')
  return message
}

async function postMessage(
  { threadId, clientId }: OutgoingMessage,
  content: { json: Fields } | { body: FormData; timeout: number },
): Promise<ApiMessage> {
  return messageOf(await apiRequest(pathOf(threadId), { method: 'POST', changes: [], idempotencyKey: clientId, ...content }))
}

const messageFields = ({ clientId, replyId }: OutgoingMessage) => ({ client_id: clientId, reply_to: replyId })

export const postTextMessage = (outgoing: OutgoingMessage, text: string): Promise<ApiMessage> =>
  postMessage(outgoing, { json: { kind: 'text', text, ...messageFields(outgoing) } })

export const postGameMessage = (outgoing: OutgoingMessage, { game, state, inviteId }: ChatGame): Promise<ApiMessage> =>
  postMessage(outgoing, { json: { kind: 'game', payload: { game, state, invite_id: inviteId }, ...messageFields(outgoing) } })

export const postStickerMessage = (outgoing: OutgoingMessage, set: string, code: string): Promise<ApiMessage> =>
  postMessage(outgoing, { json: { kind: 'sticker', payload: { set, code }, ...messageFields(outgoing) } })

/** Timeout for a form without a file, which is as small as any other message. */
const MAX_WAIT_MS = 20 * SECOND

interface Content {
  kind: 'voice' | 'photo' | 'post'
  file?: Blob
  payload?: Record<string, string | number | number[] | null | undefined>
  text?: string
}

export async function postMultipartMessage(outgoing: OutgoingMessage, { kind, file, payload = {}, text }: Content): Promise<ApiMessage> {
  const body = new FormData()
  body.append('kind', kind)
  body.append('client_id', outgoing.clientId)
  if (text) body.append('text', text)
  if (outgoing.replyId) body.append('reply_to', String(outgoing.replyId))
  if (file) body.append('file', file, kind === 'voice' ? 'voice.webm' : 'photo.jpg')
  for (const [key, value] of Object.entries(payload)) {
    const list = listOf<number>(value, 'number')
    if (list) for (const [k, item] of list.entries()) body.append(`payload[${key}][${k}]`, String(item))
    else if (value != null) body.append(`payload[${key}]`, String(value))
  }
  if (!file) return postMessage(outgoing, { body, timeout: MAX_WAIT_MS })
  // An upload may take any time, as long as it makes progress.
  return messageOf(await apiUpload(pathOf(outgoing.threadId), body, { idempotencyKey: outgoing.clientId, changes: [] }))
}
