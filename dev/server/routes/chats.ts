import { serverDayStart } from '#/core/clock/serverDay'
import { DAY } from '#/lib/time'
import type { ApiConversation, ApiMessage } from '#/messages/wire'
import type { Taken } from '../fields'
import { guardChannel } from '../realtime'
import { type Call, Failure, type Here, invalidField, pageOf, route } from '../route'
import { areApart, blocksOf } from '../town/bonds'
import { userCard } from '../town/card'
import { scheduleEvent } from '../town/life'
import { mayWriteTo, privacyOf } from '../town/privacy'
import type { User, World } from '../world'
import { videosWatched } from './ads'
import { addTally } from './badges'
import { keepFile } from './files'
import { actorOf, forgetMessages, notifyUser, withdrawMessage } from './notifications'
import { personOf } from './people'
import { postPayload, postsOf, sharePost } from './posts'
import { holdingsOf } from './session'

export interface Chat {
  id: number
  kind: 'direct' | 'channel' | 'support'
  /** Two users; in a channel, its own account and then its readers. */
  members: number[]
  /** Oldest first. */
  messages: ApiMessage[]
  /** The newest message that each user has read. */
  read: Map<number, number>
  muted: Set<number>
  archived: Set<number>
  /** When the two users matched. From then on, the conversation is in their lists, even without messages. */
  metAt?: number
  /** Both have taken their likes back, so they can match anew. The conversation stays, or its end would tell one of them about the other. */
  isMatchOver?: boolean
  /** The message up to which each user has deleted the conversation. */
  cleared: Map<number, number>
  /** By user: messages of others that they deleted. */
  hidden?: Map<number, Set<number>>
  /** By user: messages from people whom they had blocked. They arrive when the block ends. */
  withheld?: Map<number, Set<number>>
}

const chatsOf = (world: World) => world.dataOf('chats', () => new Map<number, Chat>())
export const chatById = (world: World, id: number) => chatsOf(world).get(id)

guardChannel('conversation', (world, user, id) => !!chatById(world, id)?.members.includes(user.id))

export function openChat(world: World, kind: Chat['kind'], members: User[]): Chat {
  const id = world.nextId()
  const chat: Chat = {
    id,
    kind,
    members: members.map((member) => member.id),
    messages: [],
    read: new Map(),
    muted: new Set(),
    archived: new Set(),
    cleared: new Map(),
  }
  chatsOf(world).set(id, chat)
  return chat
}

function knownChat(world: World, one: User, other: User): Chat | undefined {
  for (const chat of chatsOf(world).values())
    if (chat.kind === 'direct' && chat.members.includes(one.id) && chat.members.includes(other.id)) return chat
  return undefined
}

/**
 * Whether a user may write to another one, invite them to a game, give them a gift or have them notified of a tag. Matches always may, and so
 * may whoever has got a message, reaction or gift from them. Declining a game is no such message.
 */
export function mayReach(world: World, from: User, to: User): boolean {
  if (mayWriteTo(world, from, to)) return true
  const { metAt, messages = [] } = knownChat(world, from, to) ?? {}
  const isAnswer = ({ sender_id, payload, reactions }: ApiMessage) =>
    sender_id === to.id ? payload?.state !== 'declined' : reactions?.some(({ user_id }) => user_id === to.id)
  // The app offers to thank for a gift.
  const hasGift = () =>
    world.dataOf('gifts', () => [] as { from: number | null; to: number }[]).some((gift) => gift.from === to.id && gift.to === from.id)
  return metAt !== undefined || messages.some(isAnswer) || hasGift()
}

function hideMessage(chat: Chat, { id }: ApiMessage, from: number, list: 'hidden' | 'withheld' = 'hidden'): void {
  chat[list] ??= new Map()
  chat[list].set(from, new Set(chat[list].get(from)).add(id))
}

/** Whether somebody has written last, so that the user can reply. */
export const isAwaited = (world: World, user: User): boolean =>
  [...chatsOf(world).values()].some(({ kind, members, messages, cleared }) => {
    const { id = 0, sender_id: from = user.id } = messages.at(-1) ?? {}
    const isOpen = kind === 'direct' && members.includes(user.id) && id > (cleared.get(user.id) ?? 0)
    return isOpen && from !== user.id && !areApart(world, user, { id: from })
  })

/** The conversation of two users, created if there is none. */
export const chatBetween = (world: World, one: User, other: User): Chat =>
  knownChat(world, one, other) ?? openChat(world, 'direct', [one, other])

/** Whether two users have matched, even if one of them has taken the like back. */
export function haveMatched(world: World, one: User, other: User): boolean {
  const { metAt, isMatchOver } = knownChat(world, one, other) ?? {}
  return metAt !== undefined && !isMatchOver
}

export function endMatch(world: World, one: User, other: User): void {
  const chat = knownChat(world, one, other)
  if (chat) chat.isMatchOver = true
}

/** Connects two users who like each other, and returns their conversation. */
export function connectUsers(world: World, one: User, other: User): Chat {
  const chat = chatBetween(world, one, other)
  if (haveMatched(world, one, other)) return chat
  Object.assign(chat, { metAt: Date.now(), isMatchOver: false })
  // A conversation that one of them had deleted is listed again, without its old messages.
  for (const [id, upTo] of chat.cleared) for (const message of chat.messages) if (message.id <= upTo) hideMessage(chat, message, id)
  chat.cleared.clear()
  return chat
}

const peerOf = (world: World, chat: Chat, user: User) => world.users.get(chat.members.find((id) => id !== user.id) ?? 0)

const hasBlocked = (world: World, id: number, by: User) => blocksOf(world, { id }).block.has(by.id)

/** Sends an event to the other members of a conversation, except to those who blocked the sender. */
function sendToOthers({ world, realtime }: Here, { members }: Chat, by: User, event: string, data: object): void {
  for (const id of members)
    if (id !== by.id && !world.users.get(id)?.ways && !hasBlocked(world, id, by)) realtime.sendToUser({ id }, event, data)
}
/** The same, and to the sender's own devices. */
function sendToMembers(here: Here, chat: Chat, by: User, event: string, data: object): void {
  sendToOthers(here, chat, by, event, data)
  here.realtime.sendToUser(by, event, data)
}

/** The preview of a message in lists: its text, or a sign for its type. */
function previewOf({ kind, text, deleted }: ApiMessage): string {
  if (deleted) return ''
  return { photo: '📷', voice: '🎤', game: '🎮', post: '🖼' }[kind] ?? text ?? ''
}

const FREE_FIRST_MESSAGES = 5
const MAX_VIDEOS = 2

const FAST_MS = 5 * 60_000

addTally(({ world }, { id }) => {
  const talks = [...chatsOf(world).values()].filter(({ kind, members }) => kind === 'direct' && members.includes(id))
  const isMine = ({ sender_id }: ApiMessage) => sender_id === id
  const isFast = (message: ApiMessage, before?: ApiMessage) =>
    !!before && isMine(message) && !isMine(before) && message.at - before.at <= FAST_MS
  return {
    'chat.start': talks.filter(({ messages }) => messages[0] && isMine(messages[0])).length,
    'msg.sent': talks.reduce((sum, { messages }) => sum + messages.filter(isMine).length, 0),
    'reply.fast': talks.reduce((sum, { messages }) => sum + messages.filter((message, k) => isFast(message, messages[k - 1])).length, 0),
  }
})

/** Times of each user's first messages. */
const firstMessages = (world: World) => world.dataOf('firstMessages', () => new Map<number, number[]>())
const isFirst = (chat: Chat, { id }: User) =>
  chat.kind === 'direct' &&
  !chat.messages.some(({ sender_id }) => sender_id === id) &&
  chat.members.every((other) => other === id || !chat.read.has(other))

/** How many conversations the user may start today. Watching a video to the end adds one. */
function capOf(world: World, user: User) {
  const today = serverDayStart(Date.now())
  const resets_at = today + DAY
  if ((holdingsOf(user).gold_until ?? 0) > Date.now()) return { cap: null, left: null, resets_at }
  const cap = FREE_FIRST_MESSAGES + Math.min(MAX_VIDEOS, videosWatched(world, user, 'msg.cap.rewarded', today))
  const used = (firstMessages(world).get(user.id) ?? []).filter((at) => at >= today).length
  return { cap, left: Math.max(0, cap - used), resets_at }
}

type NewMessage = Partial<Pick<ApiMessage, 'kind' | 'text' | 'payload' | 'client_id' | 'reply_to' | 'at'>>

/** Adds a message to a conversation and sends it to all members. */
export function sendMessage(here: Here, chat: Chat, sender: User, message: NewMessage): ApiMessage {
  const { world } = here
  const said: ApiMessage = {
    id: world.nextId(),
    conversation_id: chat.id,
    sender_id: sender.id,
    client_id: null,
    kind: 'text',
    text: null,
    at: Date.now(),
    reply_to: null,
    deleted: false,
    edited_at: null,
    reactions: [],
    payload: null,
    ...message,
  }
  // Sending marks no message of others as read.
  const hasReadAll = unreadOf(chat, sender) === 0
  chat.messages.push(said)
  const post = said.kind === 'post' && postsOf(world).get(Number(said.payload?.post_id))
  if (post) sharePost(post, sender, chat.id)
  if (hasReadAll) chat.read.set(sender.id, said.id)
  for (const id of chat.members)
    if (hasBlocked(world, id, sender)) hideMessage(chat, said, id, 'withheld')
    else if (world.chooseForm(true, false)) chat.archived.delete(id)
  sendToMembers(here, chat, sender, 'message.sent', { message: said })
  const peer = peerOf(world, chat, sender)
  // Invitations have their own notification, and messages from before the user joined have none.
  if (peer && chat.kind === 'direct' && said.kind !== 'game' && said.at > Date.now() - 60_000 && !chat.muted.has(peer.id))
    notifyUser(here, peer, 'message.new', { actor: actorOf(sender), threadId: chat.id, preview: previewOf(said), count: 1 }, said.at)
  return said
}

const sharesReadReceipts = (reader: User) => privacyOf(reader).readReceipts !== false

export function markRead(here: Here, chat: Chat, reader: User, upTo = chat.messages.at(-1)?.id ?? 0): void {
  if (upTo <= (chat.read.get(reader.id) ?? 0)) return
  chat.read.set(reader.id, upTo)
  const data = { conversation_id: chat.id, user_id: reader.id, up_to: upTo }
  if (sharesReadReceipts(reader)) sendToOthers(here, chat, reader, 'conversation.read', data)
  here.realtime.sendToUser(reader, 'conversation.read', data)
}

export function showTyping(here: Here, chat: Chat, writer: User, on: boolean, ttl = 6000, what = 'text'): void {
  const data = { conversation_id: chat.id, user_id: writer.id, on, what, ttl }
  if (chat.members.some((id) => hasBlocked(here.world, id, writer))) return
  here.realtime.publish(`private-conversation.${chat.id}`, 'typing', data)
  sendToOthers(here, chat, writer, 'typing', data)
}

/** A user's channel is their own here, so each reaction belongs to its message. */
function reactInChannel(here: Here, chat: Chat, message: ApiMessage, user: User, emoji: string | null): void {
  const had = message.my_reaction
  const mine = emoji === had ? null : emoji
  const counts = new Map(message.reactions_summary?.map((reaction) => [reaction.emoji, reaction.count]))
  if (had) counts.set(had, (counts.get(had) ?? 1) - 1)
  if (mine) counts.set(mine, (counts.get(mine) ?? 0) + 1)
  message.my_reaction = mine
  message.reactions_summary = [...counts].filter(([, count]) => count > 0).map(([name, count]) => ({ emoji: name, count }))
  sendToMembers(here, chat, user, 'message.changed', { message })
}

/** Repeating a reaction removes it. */
export function toggleReaction(here: Here, chat: Chat, message: ApiMessage, user: User, emoji: string | null): void {
  if (chat.kind === 'channel') {
    reactInChannel(here, chat, message, user, emoji)
    return
  }
  const others = (message.reactions ?? []).filter(({ user_id }) => user_id !== user.id)
  const had = message.reactions?.find(({ user_id }) => user_id === user.id)?.emoji
  message.reactions = emoji && emoji !== had ? [...others, { emoji, user_id: user.id }] : others
  sendToMembers(here, chat, user, 'message.changed', { message })
}

function conversationOf(world: World, chat: Chat, user: User): ApiConversation {
  const peer = peerOf(world, chat, user)
  const messages = messagesFor(chat, user)
  const last = messages.at(-1)
  return {
    id: chat.id,
    kind: chat.kind,
    with: peer ? userCard(world, peer, user) : null,
    channel: chat.kind === 'channel' ? { members: world.users.size } : null,
    muted: chat.muted.has(user.id),
    archived: chat.archived.has(user.id),
    unread: unreadOf(chat, user),
    their_read_up_to: (peer && sharesReadReceipts(peer) && chat.read.get(peer.id)) || null,
    last: {
      message_id: last?.id ?? null,
      mine: last?.sender_id === user.id,
      at: last?.at ?? null,
      preview: last ? previewOf(last) : null,
    },
  }
}

const messagesFor = ({ messages, cleared, hidden, withheld }: Chat, { id: userId }: User) =>
  messages.filter(({ id }) => id > (cleared.get(userId) ?? 0) && ![hidden, withheld].some((ids) => ids?.get(userId)?.has(id)))

const unreadOf = (chat: Chat, user: User) =>
  messagesFor(chat, user).filter(({ id, sender_id }) => sender_id !== user.id && id > (chat.read.get(user.id) ?? 0)).length

/** Sends a user what somebody has written to them during the block that has just ended. */
function sendWithheld({ world, realtime }: Here, user: User, by: User): void {
  const chat = knownChat(world, user, by)
  const ids = chat?.withheld?.get(user.id)
  if (!chat?.withheld?.delete(user.id)) return
  for (const message of messagesFor(chat, user)) if (ids?.has(message.id)) realtime.sendToUser(user, 'message.sent', { message })
}

function chatOf({ world, user, params }: Pick<Call, 'world' | 'user' | 'params'>): Chat {
  const chat = chatById(world, Number(params.id))
  if (!chat?.members.includes(user.id)) throw new Failure(404, 'not_found')
  return chat
}

/** Refuses a message, or a new text for an earlier one, that the other user's settings forbid. */
function requireReach({ world, user }: Pick<Call, 'world' | 'user'>, chat: Chat): void {
  const peer = peerOf(world, chat, user)
  if (chat.kind === 'direct' && peer && !mayReach(world, user, peer)) throw new Failure(403, 'message_from')
}

function messageOf(chat: Chat, { params, user }: Pick<Call, 'params' | 'user'>, { own = false } = {}): ApiMessage {
  const message = chat.messages.find(({ id }) => id === Number(params.message))
  if (!message || message.deleted) throw new Failure(404, 'not_found')
  if (own && message.sender_id !== user.id) throw new Failure(403, 'forbidden')
  return message
}

const MESSAGE = {
  kind: 'text',
  'text?': 'text|null',
  'payload?': 'object',
  'file?': 'file',
  'client_id?': 'text',
  'reply_to?': 'number|null',
} as const

async function readMessage(call: Call<Taken<typeof MESSAGE>>): Promise<NewMessage> {
  const { kind, text = null, payload = null, file, client_id = null, reply_to = null } = call.body
  // Some servers don't keep picture sizes.
  const told = kind === 'photo' ? call.world.chooseForm(payload, null) : payload
  if (kind === 'text' && !text) throw invalidField('text', 'empty')
  return {
    kind,
    client_id,
    reply_to,
    // Shown where stickers can't be displayed.
    text: text ?? (kind === 'sticker' ? '🙂' : null),
    payload: kind === 'post' ? postPayload(call.world, Number(payload?.post_id), call.user) : payload,
    ...(file && { payload: { ...told, src: await keepFile(call, file) } }),
  }
}

/** The app's own faces also serve as stickers. */
const STICKERS = Object.entries({ love: '❤️', like: '👍', joy: '😂', fire: '🔥', mind: '🤯', sad: '😢', pray: '🙏', party: '🎉' })

export const chats = [
  route('GET /emoji/animated', ({ user }) => ({
    data: { set: 'kivora', items: STICKERS, src: '/reactions/{code}.json' },
    meta: { gold: user.me.gold === true },
  })),
  route('GET /conversations?limit&cursor&archived', (call) => {
    const { world, user } = call
    const isArchived = call.query.get('archived') === '1'
    const isListed = (chat: Chat) => messagesFor(chat, user).length > 0 || (chat.metAt !== undefined && !chat.cleared.has(user.id))
    const changedAt = ({ messages, metAt = 0 }: Chat) => messages.at(-1)?.at ?? metAt
    const own = [...chatsOf(world).values()]
      .filter((chat) => chat.members.includes(user.id) && chat.archived.has(user.id) === isArchived && isListed(chat))
      .sort((a, b) => changedAt(b) - changedAt(a))
    const { data, meta } = pageOf(own, call, 50)
    return { data: data.map((chat) => conversationOf(world, chat, user)), meta: { ...meta, chat_cap: capOf(world, user) } }
  }),
  route('POST /conversations/with/:id', (call) => {
    const other = personOf(call, call.params.id)
    if (other === call.user) throw new Failure(422, 'validation')
    if (!mayReach(call.world, call.user, other)) throw new Failure(403, 'message_from')
    const chat = chatBetween(call.world, call.user, other)
    return { data: conversationOf(call.world, chat, call.user), meta: { chat_cap: capOf(call.world, call.user) } }
  }),
  route('GET /conversations/:id', (call) => ({ data: conversationOf(call.world, chatOf(call), call.user) })),
  route('PATCH /conversations/:id', { 'muted?': 'flag', 'archived?': 'flag' }, (call) => {
    const chat = chatOf(call)
    for (const name of ['muted', 'archived'] as const) if (name in call.body) chat[name][call.body[name] ? 'add' : 'delete'](call.user.id)
  }),
  route('DELETE /conversations/:id', (call) => {
    const chat = chatOf(call)
    chat.cleared.set(call.user.id, chat.messages.at(-1)?.id ?? 0)
    forgetMessages(call.world, call.user, chat.id)
  }),

  route('DELETE /blocks/:id', (call) => {
    const { world, user, params } = call
    const id = Number(params.id)
    for (const list of Object.values(blocksOf(world, user))) list.delete(id)
    const other = world.users.get(id)
    if (other) sendWithheld(call, user, other)
  }),

  route('GET /conversations/:id/messages?limit&cursor&before', (call) => {
    const { world, user, query } = call
    const before = Number(query.get('cursor') ?? query.get('before')) || Number.POSITIVE_INFINITY
    const older = messagesFor(chatOf(call), user).filter(({ id }) => id < before)
    const page = older.slice(-(Number(query.get('limit')) || 40))
    return {
      data: page.toReversed(),
      meta: { cursor: page.length < older.length ? world.chooseForm(String(page[0]!.id), page[0]!.id) : null },
    }
  }),
  route('POST /conversations/:id/messages', MESSAGE, async (call) => {
    const chat = chatOf(call)
    if (chat.kind === 'channel') throw new Failure(403, 'forbidden')
    const message = await readMessage(call)
    const known = message.client_id && chat.messages.find(({ client_id }) => client_id === message.client_id)
    if (known) return { data: known }
    requireReach(call, chat)
    if (isFirst(chat, call.user)) {
      const { left, ...cap } = capOf(call.world, call.user)
      if (left === 0) throw new Failure(429, 'chat_cap', cap)
      const written = firstMessages(call.world)
      written.set(call.user.id, [...(written.get(call.user.id) ?? []), Date.now()])
    }
    const said = sendMessage(call, chat, call.user, message)
    scheduleEvent(call.world, 'chats.said', 0, { chat: chat.id, message: said.id })
    return { data: said }
  }),
  route('POST /conversations/:id/read', { up_to: 'number' }, (call) => markRead(call, chatOf(call), call.user, call.body.up_to)),
  route('POST /conversations/:id/typing', { on: 'flag', 'what?': 'text' }, (call) =>
    showTyping(call, chatOf(call), call.user, call.body.on, 6000, call.body.what),
  ),
  route('POST /conversations/:id/messages/seen', { ids: 'number[]' }, (call) => {
    chatOf(call)
  }),
  route('PATCH /conversations/:id/messages/:message', { text: 'text' }, (call) => {
    const chat = chatOf(call)
    const message = messageOf(chat, call, { own: true })
    requireReach(call, chat)
    Object.assign(message, { text: call.body.text, edited_at: Date.now() })
    sendToMembers(call, chat, call.user, 'message.changed', { message })
    return { data: message }
  }),
  route('DELETE /conversations/:id/messages/:message', (call) => {
    const chat = chatOf(call)
    const message = messageOf(chat, call)
    // A user deletes messages of others only for themselves.
    if (message.sender_id !== call.user.id) {
      hideMessage(chat, message, call.user.id)
      return
    }
    withdrawMessage(call.world, message)
    Object.assign(message, { deleted: true, text: null, payload: null, reactions: [] })
    sendToMembers(call, chat, call.user, 'message.changed', { message })
  }),
  route('POST /conversations/:id/messages/:message/react', { emoji: 'text' }, (call) => {
    const chat = chatOf(call)
    const message = messageOf(chat, call)
    toggleReaction(call, chat, message, call.user, call.body.emoji)
    return { data: message }
  }),
]
