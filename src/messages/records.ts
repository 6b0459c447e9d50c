import { writtenText } from '#/core/i18n/bilingual'
import type { Bilingual } from '#/core/i18n/locale'
import { gameOf as knownGame } from '#/games/platform/games'
import type { Branded } from '#/lib/branded'
import { clamp } from '#/lib/clamp'
import { type Fields, fieldsOf, itemsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { type Person, toPerson } from '#/people/person'
import { scene } from '#/ui/kit/scene'
import { officialPerson, supportPerson } from './officialPeople'
import type { ApiConversation, ApiMessage } from './wire'

const KINDS = ['photo', 'voice', 'post', 'game', 'system', 'notice', 'sticker'] as const
type MessageKind = (typeof KINDS)[number]

/** State of a message that the server hasn't stored yet: being sent, failed, or held back by the limit for media. */
export type MessageState = 'sending' | 'failed' | 'held'

/** The server's reasons for refusing a message, for now or for good. `rejected`: any other reason. */
export type Refusal = 'media_cap' | 'chat_cap' | 'gold_required' | 'voice_too_long' | 'voice_too_large' | 'rejected'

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
type NoticeText = Bilingual | string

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

/** With a code it is animated. Without one it is an emoji, perhaps with a picture. */
export type ChatSticker = { set?: string; code: string; src?: string; char: string } | { code?: undefined; char: string; img?: string }

export interface SystemLine {
  event: 'met' | 'connected' | 'blocked' | 'unblocked'
  where?: 'around' | 'radar' | 'quiz' | 'ludo' | 'explore'
}

export interface ChatMessage {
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
  photo?: ChatPhoto
  voice?: ChatVoice
  game?: ChatGame
  post?: SharedPost
  notice?: NoticeCard
  sticker?: ChatSticker
  system?: SystemLine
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
  kind?: 'photo' | 'voice' | 'game' | 'post'
  text: string
  seen?: boolean
  deleted?: true
}

export type ThreadId = Branded<'thread'>

export interface ChatThread {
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
  blocked?: boolean
  /** The unread messages that count. In the store, this follows from the next two fields: see `countUnread`. */
  unread: number
  /** The messages that the user hasn't seen, as the server counts them. Absent: as many as `unread`. */
  unseen?: number
  /** The newest message that the user has read, on whatever phone. The server may not know it yet. */
  readUpTo?: number
  /** Oldest first. */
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

const readText = (value: unknown) => textOf(value) ?? undefined
const readNumber = (value: unknown) => numberOf(value) ?? undefined

function photoOf(payload: Fields): ChatPhoto | undefined {
  const src = readText(payload.src)
  return src === undefined ? undefined : { src, w: readNumber(payload.w) ?? 0, h: readNumber(payload.h) ?? 0 }
}

/** Peaks are sent as percentages. Old messages have fractions. */
const peakOf = (value: unknown) => clamp(Number(value) > 1 ? Number(value) / 100 : Number(value) || 0, 0, 1)

function voiceOf(payload: Fields): ChatVoice | undefined {
  const src = readText(payload.src)
  if (src === undefined) return undefined
  return { src, duration: readNumber(payload.duration) ?? 0, peaks: itemsOf(payload.peaks).map(peakOf) }
}

const GAME_STATES = ['accepted', 'declined', 'result'] as const

/** For a game that is newer than this version, only the invitation can be shown. */
function gameOf({ game, state, invite_id, my_score, their_score }: Fields): ChatGame {
  const id = readText(game) ?? ''
  if (!knownGame(id)) return { game: id, state: 'invite', inviteId: readNumber(invite_id) }
  return {
    game: id,
    state: GAME_STATES.find((known) => known === state) ?? 'invite',
    inviteId: readNumber(invite_id),
    myScore: readNumber(my_score),
    theirScore: readNumber(their_score),
  }
}

function postOf(payload: Fields): SharedPost | undefined {
  const id = Number(payload.post_id)
  if (!(id > 0) || payload.gone === true) return undefined
  const author = fieldsOf(payload.author)
  return {
    id,
    src: readText(payload.src) ?? '',
    art: scene(id),
    duration: readNumber(payload.duration),
    caption: readText(payload.caption) ?? '',
    author: {
      id: readNumber(author.id) ?? 0,
      name: readText(author.name) ?? '',
      photo: readText(author.photo) ?? '',
      fallback: '',
    },
    asks: payload.asks === true || undefined,
  }
}

/** A text in both languages, or its key. */
function sayingOf(value: unknown): NoticeText | undefined {
  const { fa, en } = fieldsOf(value)
  const [persian, english] = [readText(fa) ?? readText(en), readText(en) ?? readText(fa)]
  return persian !== undefined && english !== undefined ? { fa: persian, en: english } : readText(value)
}

function noticeOf({ tone, title, body, vars, media, from, buttons }: Fields): NoticeCard | undefined {
  const heading = sayingOf(title)
  if (typeof heading !== 'object') return undefined
  const [picture, speaker] = [fieldsOf(media), fieldsOf(from)]
  const [url, name] = [readText(picture.url), sayingOf(speaker.name)]
  return {
    tone: readText(tone),
    title: heading,
    body: sayingOf(body),
    vars: fieldsOf(vars) as NoticeCard['vars'],
    media: url === undefined ? undefined : { url, kind: readText(picture.kind), w: readNumber(picture.w), h: readNumber(picture.h) },
    from: typeof name === 'object' ? { name, photo: readText(speaker.photo) } : undefined,
    buttons:
      listOf(buttons, ({ label, action }) => {
        const [words, { open, go }] = [sayingOf(label), fieldsOf(action)]
        return words ? { label: words, action: { open: readText(open), go: readText(go) } } : null
      }) ?? undefined,
  }
}

function stickerOf(payload: Fields, char: string): ChatSticker {
  const code = readText(payload.code)
  return code === undefined ? { char, img: readText(payload.src) } : { set: readText(payload.set), code, src: readText(payload.src), char }
}

/** The content of a message besides its text. If the data is invalid, the message keeps its kind but has no content. */
function contentOf(kind: MessageKind | undefined, message: ApiMessage): Partial<ChatMessage> | undefined {
  const payload = fieldsOf(message.payload)
  if (kind === 'photo') return { photo: photoOf(payload) }
  if (kind === 'voice') return { voice: voiceOf(payload) }
  if (kind === 'game') return { game: gameOf(payload) }
  if (kind === 'post') return { post: postOf(payload) }
  if (message.deleted) return undefined
  if (kind === 'notice') return { notice: noticeOf(payload) }
  if (kind === 'sticker') return { sticker: stickerOf(payload, message.text ?? '') }
  return undefined
}

const emptyToUndefined = <T>(list: readonly T[] | null | undefined) => (list?.length ? list : undefined)

/** Converts a message from the server. `theirReadUpTo`: id of the last message that the other user has read. */
export function toChatMessage(message: ApiMessage, myId: number | null, theirReadUpTo: number | null): ChatMessage {
  const mine = message.sender_id === myId
  const kind = KINDS.find((known) => known === message.kind)
  return {
    id: String(message.id),
    clientId: (mine && message.client_id) || undefined,
    mine,
    text: message.text ?? '',
    at: message.at,
    seen: mine ? theirReadUpTo !== null && theirReadUpTo >= message.id : undefined,
    kind,
    reactions: emptyToUndefined(message.reactions)?.map(({ emoji, user_id }) => ({ emoji, mine: user_id === myId })),
    reactionCounts: emptyToUndefined(message.reactions_summary)?.map(({ emoji, count }) => ({ emoji, count })),
    myReaction: message.my_reaction,
    replyToId: message.reply_to ? String(message.reply_to) : undefined,
    deleted: message.deleted || undefined,
    editedAt: message.edited_at ?? undefined,
    ...contentOf(kind, message),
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
  const { id, kind, with: peer, muted, archived, unread } = conversation
  const rest = { priority: false, request: false, muted, archived, unread, messages }
  if (kind === 'channel') {
    const members = conversation.channel?.members
    return { id, person: faceOf(conversation, officialPerson()), official: true, members, connected: true, ...rest }
  }
  if (kind === 'support') return { id, person: faceOf(conversation, supportPerson()), support: true, connected: true, ...rest }
  if (!peer) return null
  const answered = conversation.their_read_up_to != null || messages.some(({ mine }) => !mine)
  return { id, person: toPerson(peer), connected: answered, ...rest }
}

/** Preview texts that stand for a kind of message. */
export const PREVIEW_KINDS: ReadonlyMap<string, ThreadLast['kind']> = new Map([
  ['\u{1F4F7}', 'photo'],
  ['\u{1F3A4}', 'voice'],
  ['\u{1F3AE}', 'game'],
  ['\u{1F5BC}', 'post'],
])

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
