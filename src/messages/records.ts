import { writtenText } from '#/core/i18n/bilingual'
import type { Bilingual } from '#/core/i18n/locale'
import { withPlainBreaks } from '#/core/text/lineBreaks'
import type { Branded } from '#/lib/branded'
import { fieldsOf } from '#/lib/readFields'
import { type Person, toPerson } from '#/people/person'
import { KIND_NAMES, kindInfo, PREVIEW_KINDS } from './kinds'
import { officialPerson, supportPerson } from './officialPeople'
import type { ApiConversation, ApiMessage } from './wire'

/** State of a message that the server hasn't stored yet: being sent, failed, or held back by the limit for media. */
export type MessageState = 'sending' | 'failed' | 'held'

/** The server's reasons for refusing a message, for now or for good. `rejected`: any other reason. */
export type Refusal = 'media_cap' | 'chat_cap' | 'gold_required' | 'voice_too_long' | 'voice_too_large' | 'message_from' | 'rejected'

export interface ReplyRef {
  id: string
  mine: boolean
  text: string
  kind: MessageKind | 'text'
}

export interface ChatPhoto {
  src: string
  w: number
  h: number
}

export interface ChatVoice {
  src: string
  /** In seconds. */
  duration: number
  /** From 0 to 1. */
  peaks: number[]
  /** The recording, until it is sent. */
  blob?: Blob
  /** Played on this phone. */
  played?: boolean
}

export interface ChatGame {
  /** A game from the catalogue, `ludo` as links call it, or a game that this version doesn't know. */
  game: string
  state: 'invite' | 'accepted' | 'declined' | 'result'
  inviteId?: number
  myScore?: number
  theirScore?: number
}

export interface SharedPost {
  id: number
  src: string
  /** A drawing that is shown until the picture has loaded. */
  art: string
  duration?: number
  caption: string
  author: { id: number; name: string; photo: string; fallback: string }
  /** It has a poll. */
  asks?: boolean
}

/** A text key, or the text itself. */
export type NoticeText = Bilingual | string

export interface NoticeCard {
  tone?: string
  title: NoticeText
  body?: NoticeText
  /** Values for the placeholders of texts given by key. */
  vars?: Record<string, string | number>
  media?: { kind?: string; url: string; w?: number; h?: number }
  from?: { name: Bilingual; photo?: string }
  buttons?: { label: NoticeText; action: { open?: string; go?: string } }[]
}

/** With a code it is animated. Without one it is an emoji, perhaps with a picture (`img`). */
export interface ChatSticker {
  char: string
  code?: string
  set?: string
  src?: string
  img?: string
}

export interface SystemLine {
  event: 'met' | 'connected' | 'blocked' | 'unblocked'
  where?: 'around' | 'radar' | 'quiz' | 'ludo' | 'explore'
}

/**
 * The kinds of messages besides plain text. Each has its content in the message's field of the same name. A new kind also needs a row in
 * `kinds.ts`, and one in `MessageBubble.tsx` that draws it.
 */
export interface MessageContents {
  photo: ChatPhoto
  voice: ChatVoice
  post: SharedPost
  game: ChatGame
  system: SystemLine
  notice: NoticeCard
  sticker: ChatSticker
}
export type MessageKind = keyof MessageContents

export interface ChatMessage extends Partial<MessageContents> {
  /**
   * The server's id in decimal; `me-…` until there is one. Lines made on this phone are `sys-…`, or `them-…` if they appear to come from
   * the other user.
   */
  id: string
  /** The message's id before the server assigned one. */
  clientId?: string
  mine: boolean
  text: string
  at: number
  /** The other user has read it. Only for the user's own messages. */
  seen?: boolean
  /** Absent once the server has stored it. */
  state?: MessageState
  /** Set together with `failed` and `held` if the server has refused the message. */
  refused?: Refusal
  /** The server may have stored it all the same, because a response was lost. */
  isUnsure?: boolean
  /** Absent for plain text. */
  kind?: MessageKind
  reactions?: { emoji: string; mine: boolean }[]
  reactionCounts?: { emoji: string; count: number }[]
  /** Only in a channel. Null: no reaction; absent: the server didn't say. */
  myReaction?: string | null
  replyTo?: ReplyRef
  /** Set even if the quoted message isn't on this phone. */
  replyToId?: string
  deleted?: true
  editedAt?: number
}

/** The newest message of a conversation, as summarised in the server's list. */
export interface ThreadLast {
  id: string
  mine: boolean
  at: number
  kind?: MessageKind
  text: string
  seen?: boolean
  deleted?: true
}

export type ThreadId = Branded<'thread'>

/**
 * What the phone knows of a conversation: what the server has said, and what the user has done. Only this is changed and stored. The rest
 * follows from it, in `showThread`.
 */
export interface KnownThread {
  id: ThreadId
  /** The other user, or the profile of a channel or of support. */
  person: Person
  official?: boolean
  members?: number
  support?: boolean
  /** The other user has read or written something here, so messages no longer count as first messages. */
  connected: boolean
  priority: boolean
  request: boolean
  muted: boolean
  archived: boolean
  /** The newest message when this phone learned that the conversation is archived. A later one brings it back. */
  archivedUpTo?: number
  /** The other user's account was deleted or banned while the conversation was open. It disappears when the user leaves it. */
  ended?: true
  /** The unread messages up to `countedUpTo`, as the server counts them. */
  unseen: number
  countedUpTo: number
  /** The newest message that the user has read, on whatever phone. The server may not know it yet. */
  readUpTo?: number
  /** Oldest first, without unsent ones. */
  messages: ChatMessage[]
  /** Cursor for older messages. Null: there are none; absent: unknown. */
  older?: string | null
  theirReadUpTo?: number | null
  /** Messages after this id may be missing, because the phone was disconnected. Absent: none are. */
  wholeUpTo?: number
  last?: ThreadLast
  skin?: string
  pattern?: string
  pinnedId?: string
}

/** A conversation as screens show it: its messages include the unsent ones. */
export interface ChatThread extends KnownThread {
  blocked?: boolean
  /** The unread messages that count. */
  unread: number
}

const emptyToUndefined = <T>(list: readonly T[] | null | undefined) => (list?.length ? list : undefined)

/** Converts a message from the server. `theirReadUpTo`: id of the last message that the other user has read. */
export function toChatMessage(message: ApiMessage, myId: number | null, theirReadUpTo: number | null): ChatMessage {
  const mine = message.sender_id === myId
  const kind = KIND_NAMES.find((known) => known === message.kind)
  const text = withPlainBreaks(message.text ?? '')
  // If the data is invalid, the message keeps its kind, but has no content.
  const content = message.deleted ? undefined : kindInfo(kind).parse?.(fieldsOf(message.payload), text)
  return {
    id: String(message.id),
    clientId: (mine && message.client_id) || undefined,
    mine,
    text,
    at: message.at,
    seen: mine ? theirReadUpTo !== null && theirReadUpTo >= message.id : undefined,
    kind,
    reactions: emptyToUndefined(message.reactions)?.map(({ emoji, user_id }) => ({ emoji, mine: user_id === myId })),
    reactionCounts: emptyToUndefined(message.reactions_summary)?.map(({ emoji, count }) => ({ emoji, count })),
    myReaction: message.my_reaction,
    replyToId: message.reply_to ? String(message.reply_to) : undefined,
    deleted: message.deleted || undefined,
    editedAt: message.edited_at ?? undefined,
    ...(kind && { [kind]: content }),
  }
}

/** A channel and support have a built-in profile. The server may override its name and pictures. */
function faceOf({ id, with: face }: ApiConversation, fallback: Person): Person {
  if (!face) return { ...fallback, id }
  const { name, photos } = toPerson(face)
  return { ...fallback, id, name, photos, fallback: '' }
}

/** Null if the other user's account is gone. Such a conversation isn't shown. */
export function toThread(conversation: ApiConversation, messages: ChatMessage[]): ChatThread | null {
  const { id, kind, with: peer, muted, archived, unread, last } = conversation
  // The messages were read after the count, so they may contain later ones.
  const countedUpTo = last?.message_id ?? Math.max(0, ...messages.map((message) => Number(message.id) || 0))
  const rest = { priority: false, request: false, muted, archived, unread, unseen: unread, countedUpTo, messages }
  if (kind === 'channel') {
    const members = conversation.channel?.members
    return { id, person: faceOf(conversation, officialPerson()), official: true, members, connected: true, ...rest }
  }
  if (kind === 'support') return { id, person: faceOf(conversation, supportPerson()), support: true, connected: true, ...rest }
  if (!peer) return null
  const answered = conversation.their_read_up_to != null || messages.some(({ mine }) => !mine)
  return { id, person: toPerson(peer), connected: answered, ...rest }
}

export function previewFromWire({ last, their_read_up_to: readUpTo }: ApiConversation): ThreadLast | undefined {
  if (last?.message_id == null) return undefined
  const { message_id: id, mine, at, preview } = last
  const kind = PREVIEW_KINDS.get(preview ?? '')
  return {
    id: String(id),
    mine,
    at: at ?? 0,
    kind,
    text: kind ? '' : (preview ?? ''),
    seen: mine ? readUpTo != null && readUpTo >= id : undefined,
    deleted: preview === '' || undefined,
  }
}

/** A message as replies quote it. Nothing is quoted from a deleted one. */
export const quoteOf = ({ id, mine, text, kind, deleted }: ChatMessage): ReplyRef =>
  deleted ? { id, mine, text: '', kind: 'text' } : { id, mine, text, kind: kind ?? 'text' }

/** The current quote of a message, which may have been edited, deleted or stored since the user chose it. */
export function renewQuote(quote: ReplyRef | undefined, messages: readonly ChatMessage[]): ReplyRef | undefined {
  const message = quote && messages.findLast(({ id, clientId }) => id === quote.id || clientId === quote.id)
  return message ? quoteOf(message) : quote
}

export function replyRef(messages: readonly ChatMessage[], id: string): ReplyRef | undefined {
  const answered = messages.find((message) => message.id === id)
  return answered && quoteOf(answered)
}

/** Fills in the quotes of replies whose original is in the list or in `context`. Other messages stay the same objects. */
export function attachReplies(messages: readonly ChatMessage[], context: readonly ChatMessage[] = []): ChatMessage[] {
  const lacksQuote = ({ replyToId, replyTo }: ChatMessage) => !!replyToId && !replyTo
  const wanted = new Set(messages.filter(lacksQuote).map(({ replyToId }) => replyToId))
  if (!wanted.size) return [...messages]
  const found = new Map<string, ReplyRef>()
  for (const list of [context, messages])
    for (const message of list) if (wanted.has(message.id) && !found.has(message.id)) found.set(message.id, quoteOf(message))
  return messages.map((message) => {
    const replyTo = lacksQuote(message) ? found.get(message.replyToId!) : undefined
    return replyTo ? { ...message, replyTo } : message
  })
}

/** Reads the quote and the shared post of a stored message. Earlier versions of the app stored their texts in both languages. */
export function storedParts<Parts extends Pick<ChatMessage, 'replyTo' | 'post'>>(parts: Parts): Parts {
  const { replyTo, post } = parts
  return {
    ...parts,
    ...(replyTo && { replyTo: { ...replyTo, text: writtenText(replyTo.text) } }),
    ...(post && {
      post: { ...post, caption: writtenText(post.caption), author: { ...post.author, name: writtenText(post.author?.name) } },
    }),
  }
}
