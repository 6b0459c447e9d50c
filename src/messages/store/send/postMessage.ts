import { apiRequest, apiUpload } from '#/core/net/request/apiClient'
import { InvalidResponseError } from '#/core/net/request/apiErrors'
import { type Fields, fieldsOf, listOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import type { ChatGame } from '#/messages/records'
import { type ApiMessage, parseMessage } from '#/messages/wire'
import { useWithdrawnMessages, wasWithdrawn } from './withdrawn'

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

/** Uploads a file, until the user withdraws its message. */
async function uploadMessage({ threadId, clientId }: OutgoingMessage, body: FormData): Promise<ApiMessage> {
  const stop = new AbortController()
  const stopIfWithdrawn = () => wasWithdrawn(clientId) && stop.abort()
  const stopWatching = useWithdrawnMessages.subscribe(stopIfWithdrawn)
  // The user may have withdrawn it while its file was being read.
  stopIfWithdrawn()
  const options = { idempotencyKey: clientId, changes: [], signal: stop.signal }
  // It may take any time, as long as it makes progress.
  return messageOf(await apiUpload(pathOf(threadId), body, options).finally(stopWatching))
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
  return file ? uploadMessage(outgoing, body) : postMessage(outgoing, { body, timeout: MAX_WAIT_MS })
}
