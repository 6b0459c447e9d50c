import { type Fields, fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import type { ApiUser } from '#/people/person'

/** A message as the server stores it. */
export interface ApiMessage {
  id: number
  conversation_id: number
  sender_id: number
  client_id?: string | null
  kind: string
  text: string | null
  at: number
  reply_to?: number | null
  deleted?: boolean
  edited_at?: number | null
  /** Reactions one by one between two people. In a channel, only their counts. */
  reactions?: { emoji: string; user_id: number }[] | null
  reactions_summary?: { emoji: string; count: number }[] | null
  /** Only in a channel. Null: no reaction; absent: the server didn't say. */
  my_reaction?: string | null
  payload?: Record<string, unknown> | null
}

export interface ApiConversation {
  id: number
  /** `channel`, `support`, or any other value for a conversation between two people. */
  kind?: string
  with?: ApiUser | null
  channel?: { members?: number } | null
  muted: boolean
  archived: boolean
  unread: number
  their_read_up_to?: number | null
  last?: { message_id: number | null; mine: boolean; at: number | null; preview: string | null } | null
}

const wordsOf = (value: unknown) => (typeof value === 'string' ? value : null)

/** Null if the value isn't a message. */
export function parseMessage(value: Fields): ApiMessage | null {
  const id = numberOf(value.id)
  if (id === null) return null
  return {
    id,
    conversation_id: numberOf(value.conversation_id) ?? 0,
    sender_id: numberOf(value.sender_id) ?? 0,
    client_id: textOf(value.client_id),
    kind: textOf(value.kind) ?? 'text',
    text: wordsOf(value.text),
    at: numberOf(value.at) ?? 0,
    reply_to: numberOf(value.reply_to),
    deleted: value.deleted === true,
    edited_at: numberOf(value.edited_at),
    reactions: listOf(value.reactions, ({ emoji, user_id }) =>
      textOf(emoji) ? { emoji: emoji as string, user_id: numberOf(user_id) ?? 0 } : null,
    ),
    reactions_summary: listOf(value.reactions_summary, ({ emoji, count }) =>
      textOf(emoji) ? { emoji: emoji as string, count: numberOf(count) ?? 1 } : null,
    ),
    my_reaction: value.my_reaction === undefined ? undefined : textOf(value.my_reaction),
    payload: fieldsOf(value.payload),
  }
}

/** Null if the value isn't a conversation. */
export function parseConversation(value: Fields): ApiConversation | null {
  const id = numberOf(value.id)
  if (id === null) return null
  const [peer, channel, last] = [fieldsOf(value.with), fieldsOf(value.channel), fieldsOf(value.last)]
  return {
    id,
    kind: textOf(value.kind) ?? undefined,
    with: numberOf(peer.id) === null ? null : (peer as unknown as ApiUser),
    channel: { members: numberOf(channel.members) ?? undefined },
    muted: value.muted === true,
    archived: value.archived === true,
    unread: numberOf(value.unread) ?? 0,
    their_read_up_to: numberOf(value.their_read_up_to),
    // Without it, the server doesn't tell whether there are messages.
    last: value.last
      ? {
          message_id: numberOf(last.message_id),
          mine: last.mine === true,
          at: numberOf(last.at),
          preview: wordsOf(last.preview),
        }
      : null,
  }
}
