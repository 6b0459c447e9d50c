import { gameOf as knownGame } from '#/games/platform/games'
import type { Flavoured } from '#/lib/flavoured'
import { type Fields, fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { type Person, toPerson } from '#/people/person'
import { bilingual } from '#/ui/i18n/bilingual'
import type { Bilingual } from '#/ui/i18n/locale'
import { scene } from '#/ui/kit/scene'
import { OFFICIAL_PERSON, SUPPORT_PERSON } from './officialPeople'
import type { ApiConversation, ApiMessage } from './wire'

const KINDS = ['photo', 'voice', 'post', 'game', 'system', 'notice', 'sticker'] as const
type MessageKind = (typeof KINDS)[number]

/** An own message that the server hasn't stored yet: on its way, refused or lost, or waiting for its turn. */
export type MessageState = 'sending' | 'failed' | 'held'

/** Why the server takes a message not now, or not at all, in its own words. `rejected`: for any other reason. */
export type Refusal = 'media_cap' | 'chat_cap' | 'gold_required' | 'voice_too_long' | 'voice_too_large' | 'rejected'

export interface ReplyRef {
  id: string
  mine: boolean
  text: Bilingual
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
  /** Heard on this phone. */
  played?: boolean
}

export interface ChatGame {
  /** A game of the catalogue, `ludo` as links call it, or one that this version doesn't know. */
  game: string
  state: 'invite' | 'accepted' | 'declined' | 'result'
  inviteId?: number
  myScore?: number
  theirScore?: number
}

export interface SharedPost {
  id: number
  src: string
  /** The drawn picture that stands there until the real one has come. */
  art: string
  duration?: number
  caption: Bilingual
  author: { id: number; name: Bilingual; photo: string; fallback: string }
  /** It has a poll. */
  asks?: boolean
}

/** The key of a text, or the text itself. */
type NoticeText = Bilingual | string

export interface NoticeCard {
  tone?: string
  title: NoticeText
  body?: NoticeText
  /** What the keys' texts are filled with. */
  vars?: Record<string, string | number>
  media?: { kind?: string; url: string; w?: number; h?: number }
  from?: { name: Bilingual; photo?: string }
  buttons?: { label: NoticeText; action: { open?: string; go?: string } }[]
}

/** With a code it moves; without one it is an emoji, perhaps with a picture. */
export type ChatSticker = { set?: string; code: string; src?: string; char: string } | { code?: undefined; char: string; img?: string }

export interface SystemLine {
  event: 'met' | 'connected' | 'blocked' | 'unblocked'
  where?: 'around' | 'radar' | 'quiz' | 'ludo' | 'explore'
}

export interface ChatMessage {
  /**
   * The server's number in decimal, `me-…` until there is one. Lines made on this phone are `sys-…`, and `them-…` where somebody
   * else seems to speak.
   */
  id: string
  /** Under which the message was known before it had a number. */
  clientId?: string
  mine: boolean
  text: Bilingual
  at: number
  /** The other one has read it. Own messages only. */
  seen?: boolean
  /** Absent once it is settled. */
  state?: MessageState
  /** Beside `failed` and `held`, where the server has said no. */
  refused?: Refusal
  /** Absent: words only. */
  kind?: MessageKind
  reactions?: { emoji: string; mine: boolean }[]
  reactionCounts?: { emoji: string; count: number }[]
  /** In a channel. Null: none; absent: not told. */
  myReaction?: string | null
  photo?: ChatPhoto
  voice?: ChatVoice
  game?: ChatGame
  post?: SharedPost
  notice?: NoticeCard
  sticker?: ChatSticker
  system?: SystemLine
  replyTo?: ReplyRef
  /** Stays when the answered message isn't on this phone. */
  replyToId?: string
  deleted?: true
  editedAt?: number
}

/** The newest message of a conversation, as the server sums it up for the list. */
export interface ThreadLast {
  id: string
  mine: boolean
  at: number
  kind?: 'photo' | 'voice' | 'game' | 'post'
  text: string
  seen?: boolean
  deleted?: true
}

export type ThreadId = Flavoured<'thread'>

export interface ChatThread {
  id: ThreadId
  /** The other one, or the face of a channel or of support. */
  person: Person
  official?: boolean
  members?: number
  support?: boolean
  /** Both sides have spoken, so that first messages are no longer counted. */
  connected: boolean
  priority: boolean
  request: boolean
  muted: boolean
  archived: boolean
  blocked?: boolean
  unread: number
  /** Oldest first. */
  messages: ChatMessage[]
  /** Where the older ones go on. Null: there are none; absent: nobody has asked yet. */
  older?: string | null
  theirReadUpTo?: number | null
  /** Messages may be missing after this one, because the phone was away. Absent: none are. */
  wholeUpTo?: number
  last?: ThreadLast
  /** Of two who have said nothing: they met after this time, since what changed then stood below them in the server's list. */
  metAfter?: number
  skin?: string
  pattern?: string
  pinnedId?: string
}

const text = (value: unknown) => textOf(value) ?? undefined
const number = (value: unknown) => numberOf(value) ?? undefined

function photoOf(payload: Fields): ChatPhoto | undefined {
  const src = text(payload.src)
  return src === undefined ? undefined : { src, w: number(payload.w) ?? 0, h: number(payload.h) ?? 0 }
}

/** Peaks travel in percent; old messages hold parts of one. */
const peakOf = (value: unknown) => Math.max(0, Math.min(1, Number(value) > 1 ? Number(value) / 100 : Number(value) || 0))

function voiceOf(payload: Fields): ChatVoice | undefined {
  const src = text(payload.src)
  if (src === undefined) return undefined
  return { src, duration: number(payload.duration) ?? 0, peaks: Array.isArray(payload.peaks) ? payload.peaks.map(peakOf) : [] }
}

const GAME_STATES = ['accepted', 'declined', 'result'] as const

/** Of a game that came after this version, only the invitation can be told. */
function gameOf({ game, state, invite_id, my_score, their_score }: Fields): ChatGame {
  const id = text(game) ?? ''
  if (!knownGame(id)) return { game: id, state: 'invite', inviteId: number(invite_id) }
  return {
    game: id,
    state: GAME_STATES.find((one) => one === state) ?? 'invite',
    inviteId: number(invite_id),
    myScore: number(my_score),
    theirScore: number(their_score),
  }
}

function postOf(payload: Fields): SharedPost | undefined {
  const id = Number(payload.post_id)
  if (!(id > 0) || payload.gone === true) return undefined
  const author = fieldsOf(payload.author)
  return {
    id,
    src: text(payload.src) ?? '',
    art: scene(id),
    duration: number(payload.duration),
    caption: bilingual(text(payload.caption)),
    author: {
      id: number(author.id) ?? 0,
      name: bilingual(text(author.name)),
      photo: text(author.photo) ?? '',
      fallback: '',
    },
    asks: payload.asks === true || undefined,
  }
}

/** A text in both languages, or its key. */
function sayingOf(value: unknown): NoticeText | undefined {
  const { fa, en } = fieldsOf(value)
  const [persian, english] = [text(fa) ?? text(en), text(en) ?? text(fa)]
  return persian !== undefined && english !== undefined ? { fa: persian, en: english } : text(value)
}

function noticeOf({ tone, title, body, vars, media, from, buttons }: Fields): NoticeCard | undefined {
  const heading = sayingOf(title)
  if (typeof heading !== 'object') return undefined
  const [picture, speaker] = [fieldsOf(media), fieldsOf(from)]
  const [url, name] = [text(picture.url), sayingOf(speaker.name)]
  return {
    tone: text(tone),
    title: heading,
    body: sayingOf(body),
    vars: fieldsOf(vars) as NoticeCard['vars'],
    media: url === undefined ? undefined : { url, kind: text(picture.kind), w: number(picture.w), h: number(picture.h) },
    from: typeof name === 'object' ? { name, photo: text(speaker.photo) } : undefined,
    buttons:
      listOf(buttons, ({ label, action }) => {
        const [words, { open, go }] = [sayingOf(label), fieldsOf(action)]
        return words ? { label: words, action: { open: text(open), go: text(go) } } : null
      }) ?? undefined,
  }
}

function stickerOf(payload: Fields, char: string): ChatSticker {
  const code = text(payload.code)
  return code === undefined ? { char, img: text(payload.src) } : { set: text(payload.set), code, src: text(payload.src), char }
}

/** What a message carries beside its words. One whose data is odd keeps its kind and carries nothing. */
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

const filled = <T>(list: readonly T[] | null | undefined) => (list?.length ? list : undefined)

/** A message of the server as this phone keeps it. `theirReadUpTo` is the last one that the other has read. */
export function toChatMessage(message: ApiMessage, myId: number | null, theirReadUpTo: number | null): ChatMessage {
  const mine = message.sender_id === myId
  const kind = KINDS.find((one) => one === message.kind)
  return {
    id: String(message.id),
    clientId: (mine && message.client_id) || undefined,
    mine,
    text: bilingual(message.text),
    at: message.at,
    seen: mine ? theirReadUpTo !== null && theirReadUpTo >= message.id : undefined,
    kind,
    reactions: filled(message.reactions)?.map(({ emoji, user_id }) => ({ emoji, mine: user_id === myId })),
    reactionCounts: filled(message.reactions_summary)?.map(({ emoji, count }) => ({ emoji, count })),
    myReaction: message.my_reaction,
    replyToId: message.reply_to ? String(message.reply_to) : undefined,
    deleted: message.deleted || undefined,
    editedAt: message.edited_at ?? undefined,
    ...contentOf(kind, message),
  }
}

/** A channel and support speak with a face of their own, over which the server may lay a name and pictures. */
function faceOf({ id, with: face }: ApiConversation, usual: Person): Person {
  if (!face) return { ...usual, id }
  const { name, photos } = toPerson(face)
  // The server tells a name in one language only.
  const isUsual = name.fa === usual.name.fa || name.en === usual.name.en
  return { ...usual, id, name: isUsual ? usual.name : name, photos, fallback: '' }
}

/** Null: somebody who is gone, whose conversation isn't shown. */
export function toThread(conversation: ApiConversation, messages: ChatMessage[]): ChatThread | null {
  const { id, kind, with: peer, muted, archived, unread } = conversation
  const rest = { priority: false, request: false, muted, archived, unread, messages }
  if (kind === 'channel') {
    const members = conversation.channel?.members
    return { id, person: faceOf(conversation, OFFICIAL_PERSON), official: true, members, connected: true, ...rest }
  }
  if (kind === 'support') return { id, person: faceOf(conversation, SUPPORT_PERSON), support: true, connected: true, ...rest }
  if (!peer) return null
  const answered = conversation.their_read_up_to != null || messages.some(({ mine }) => !mine)
  return { id, person: toPerson(peer), connected: answered, ...rest }
}

/** Previews that name a kind in place of words. */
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

/** A message as answers quote it. Nothing is left of a deleted one. */
export const quoteOf = ({ id, mine, text, kind, deleted }: ChatMessage): ReplyRef =>
  deleted ? { id, mine, text: bilingual(''), kind: 'text' } : { id, mine, text, kind: kind ?? 'text' }

export function replyRef(messages: readonly ChatMessage[], id: string): ReplyRef | undefined {
  const answered = messages.find((message) => message.id === id)
  return answered && quoteOf(answered)
}

/** Fills in what the messages answer, as far as it is among them or in `context`. Those without a change stay the same objects. */
export function attachReplies(messages: readonly ChatMessage[], context: readonly ChatMessage[] = []): ChatMessage[] {
  const isOpen = ({ replyToId, replyTo }: ChatMessage) => !!replyToId && !replyTo
  const wanted = new Set(messages.filter(isOpen).map(({ replyToId }) => replyToId))
  if (!wanted.size) return [...messages]
  const found = new Map<string, ReplyRef>()
  for (const list of [context, messages])
    for (const message of list) if (wanted.has(message.id) && !found.has(message.id)) found.set(message.id, quoteOf(message))
  return messages.map((message) => {
    const replyTo = isOpen(message) ? found.get(message.replyToId!) : undefined
    return replyTo ? { ...message, replyTo } : message
  })
}
