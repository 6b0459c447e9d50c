import {
  attachReplies,
  type ChatMessage,
  type ChatPhoto,
  type ChatThread,
  type KnownThread,
  quoteOf,
  type ReplyRef,
  replyRef,
} from '#/messages/records'
import type { MessagesPage } from '../chatApi'

// Merges the phone's messages with the server's. All functions are pure; the caller says which side is newer. Messages are in the server's
// order, and local lines are placed among them by time. Unchanged records stay the same objects, which is how the screens and the cache
// detect changes.

/** The server's id of a message; 0 if the server doesn't have it. */
export const serverId = ({ id, state }: ChatMessage): number => (state || !/^\d+$/.test(id) ? 0 : Number(id))

const idAt = (message: ChatMessage | undefined) => (message ? serverId(message) : 0)
export const newestServerId = (messages: readonly ChatMessage[]): number => idAt(messages.findLast(serverId))
/** The id for read marks. Messages that only this phone has kept still have one: see `keepReceived`. */
const readId = (message: ChatMessage) => serverId(message) || Number(message.id.replace('them-', '')) || 0
/** The id of the newest message that the phone knows of, possibly only from the list of conversations. */
export function newestIn(thread?: KnownThread): number {
  const newest = thread?.messages.findLast(readId)
  return Math.max(newest ? readId(newest) : 0, Number(thread?.last?.id ?? 0))
}
/** Whether the list knows of messages that aren't on the phone. */
export const isBehind = ({ messages, last, wholeUpTo = newestServerId(messages) }: KnownThread): boolean =>
  Number(last?.id ?? 0) > wholeUpTo

/** The user has read the messages up to this one. */
export const withReadUpTo = (thread: KnownThread, upTo: number): KnownThread =>
  upTo > (thread.readUpTo ?? -1) ? { ...thread, readUpTo: upTo } : thread

/**
 * The unread messages that count: those that the server has counted, and later ones. The server also counts those of archived conversations,
 * deleted ones, and those that the user has just read.
 */
export function countUnread(thread: Omit<ChatThread, 'unread'>): number {
  const { archived, blocked, messages, older, unseen, countedUpTo, readUpTo = -1 } = thread
  if (archived || blocked || readUpTo >= newestIn(thread)) return 0
  const isTheirs = ({ mine, kind }: ChatMessage) => !mine && kind !== 'system'
  const isUnread = (message: ChatMessage) => isTheirs(message) && !message.deleted && !(readId(message) && readId(message) <= readUpTo)
  const end = messages.findLastIndex((message) => serverId(message) && serverId(message) <= countedUpTo) + 1
  const later = messages.slice(end).filter(isUnread).length
  if (!unseen || readUpTo >= countedUpTo) return later
  if (isBehind(thread)) return unseen + later
  const counted = messages.slice(0, end).filter(isTheirs).slice(-unseen)
  // If all messages are here, those that are missing were deleted with the conversation.
  return counted.filter(isUnread).length + (older === null ? 0 : unseen - counted.length) + later
}
/** Whether the user has something to read here, even if it doesn't count because the conversation is archived. */
export const hasUnseen = (thread: ChatThread): boolean => countUnread({ ...thread, archived: false }) > 0

export const oldestServerId = (messages: readonly ChatMessage[]): number => idAt(messages.find(serverId))

/** Everything that is visible of a message. */
const visibleParts = (message: ChatMessage) =>
  JSON.stringify([
    message.id,
    message.text,
    message.deleted,
    message.editedAt,
    message.seen,
    message.kind,
    message.kind && message[message.kind],
    [message.replyTo?.id, message.replyTo?.text, message.replyTo?.kind],
    [message.reactions, message.reactionCounts, message.myReaction ?? null],
  ])
export const sameMessage = (one: ChatMessage, other: ChatMessage): boolean => one === other || visibleParts(one) === visibleParts(other)

/** Keeps the known size of a picture if the server sent none. */
export const withSize = (photo: ChatPhoto | undefined, known: Pick<ChatPhoto, 'w' | 'h'> | undefined): ChatPhoto | undefined =>
  photo && !photo.w && known ? { ...photo, w: known.w, h: known.h } : photo

/** The server's copy of a known message, with the fields that only the phone has. */
function renewMessage(known: ChatMessage, copy: ChatMessage): ChatMessage {
  const next: ChatMessage = {
    ...copy,
    clientId: known.clientId ?? copy.clientId,
    replyTo: copy.replyTo ?? known.replyTo,
    seen: known.seen || copy.seen,
    myReaction: copy.myReaction === undefined ? known.myReaction : copy.myReaction,
    photo: withSize(copy.photo, known.photo),
    voice: copy.voice && known.voice?.played ? { ...copy.voice, played: true } : copy.voice,
  }
  return sameMessage(known, next) ? known : next
}

const replaceAt = (messages: ChatMessage[], at: number, message: ChatMessage) =>
  messages[at] === message ? messages : [...messages.slice(0, at), message, ...messages.slice(at + 1)]

const withMessages = (thread: KnownThread, messages: ChatMessage[]) => (messages === thread.messages ? thread : { ...thread, messages })

export const isSameRecord = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

/** Quotes a message in the replies to it. The message itself needn't be loaded. */
function withQuote(messages: ChatMessage[], quote: ReplyRef): ChatMessage[] {
  const isOutdated = ({ replyTo, replyToId = replyTo?.id }: ChatMessage) => replyToId === quote.id && !isSameRecord(replyTo, quote)
  return messages.some(isOutdated) ? messages.map((message) => (isOutdated(message) ? { ...message, replyTo: quote } : message)) : messages
}

/** Changes one message and its quotes in other messages. */
export function changeMessage(thread: KnownThread, id: string, to: (message: ChatMessage) => ChatMessage): KnownThread {
  const at = thread.messages.findLastIndex((message) => message.id === id)
  const before = thread.messages[at]
  if (!before) return thread
  const after = to(before)
  const messages = replaceAt(thread.messages, at, after)
  const quote = { ...quoteOf(after), id }
  return withMessages(thread, isSameRecord(quoteOf(before), quote) ? messages : withQuote(messages, quote))
}

/** Whether a message belongs after another one: by id, or by time if one of them has no id. */
const isAfter = (one: ChatMessage, other: ChatMessage) => {
  const [a, b] = [serverId(one), serverId(other)]
  return a && b ? a > b : one.at > other.at
}

/**
 * Adds a message that either user has just sent. Its id determines its place, because the echo of the user's own message may arrive after
 * the reply to it. `isWhole`: no messages can be missing before it.
 */
export function putMessage(thread: KnownThread, message: ChatMessage, isWhole = true): KnownThread {
  const { messages } = thread
  const known = messages.findLastIndex(({ id }) => id === message.id)
  if (known >= 0) {
    const before = messages[known]!
    // The original text can't undo a later edit or deletion.
    if (before.deleted || (before.editedAt && !message.editedAt)) return thread
    return withMessages(thread, replaceAt(messages, known, renewMessage(before, message)))
  }
  // It comes with an older page, which also has the messages between it and those here.
  const first = Math.min(oldestServerId(messages), thread.wholeUpTo ?? Number.POSITIVE_INFINITY)
  if (thread.older !== null && isBefore(message, first)) return thread
  const rest = [...messages]
  let at = rest.length
  while (at > 0 && isAfter(rest[at - 1]!, message)) at--
  const replyTo = message.replyTo ?? (message.replyToId ? replyRef(rest, message.replyToId) : undefined)
  rest.splice(at, 0, replyTo ? { ...message, replyTo } : message)
  const wholeUpTo = thread.wholeUpTo ?? (isWhole ? undefined : newestServerId(messages))
  return { ...thread, messages: rest, wholeUpTo }
}

/** Applies an edit, a deletion or a reaction. A message that isn't loaded changes only where it is quoted. */
export function replaceMessage(thread: KnownThread, message: ChatMessage): KnownThread {
  const changed = thread.messages.some(({ id }) => id === message.id)
    ? changeMessage(thread, message.id, (known) => renewMessage(known, message))
    : withMessages(thread, withQuote(thread.messages, quoteOf(message)))
  const { last, pinnedId } = changed
  const next = { ...changed }
  // The list shows the text, too.
  if (last?.id === message.id) {
    const text = message.deleted || last.kind ? '' : message.text
    if (last.deleted !== message.deleted || last.text !== text) next.last = { ...last, text, deleted: message.deleted }
  }
  if (message.deleted && pinnedId === message.id) next.pinnedId = undefined
  return next.last === last && next.pinnedId === pinnedId ? changed : next
}

type Page = Pick<MessagesPage, 'messages' | 'older'>

/** Information from the caller about a page of messages. */
interface PageContext {
  /** Id of the conversation's newest message when the page was requested. Later ones are newer than the page. */
  newestAsked: number
  /** The phone has received every message since the request. */
  isWhole: boolean
}

/**
 * Merges the newest page into a conversation. If there is a gap between them, the older messages are dropped. Scrolling up loads them
 * again.
 */
export function mergePage(thread: KnownThread, page: Page, { newestAsked, isWhole }: PageContext): KnownThread {
  const { messages } = thread
  const first = page.messages[0] ? serverId(page.messages[0]) : 0
  const last = newestServerId(page.messages)
  const meets = first > 0 && page.older !== null && (thread.wholeUpTo ?? newestServerId(messages)) >= first

  // Only the end of a long conversation is searched.
  let from = messages.length
  while (from > 0 && !isBefore(messages[from - 1]!, first)) from--
  const end = messages.slice(from)
  const known = new Map(end.map((message) => [message.id, message]))
  const copies = attachReplies(page.messages, messages).map((copy) => {
    const before = known.get(copy.id)
    return before ? renewMessage(before, copy) : copy
  })
  const since = Math.max(last, newestAsked)
  const notInPage = end.filter((message) => !serverId(message) || serverId(message) > since)

  const head = messages.slice(0, from)
  const kept = meets ? head : head.filter((message) => !serverId(message))
  const older = meets && kept.some(serverId) ? thread.older : page.older
  const next = [...kept, ...insertInOrder(copies, notInPage)]
  const wholeUpTo = isWhole ? undefined : last
  const isSame = next.length === messages.length && next.every((message, k) => message === messages[k])
  if (isSame && older === thread.older && wholeUpTo === thread.wholeUpTo) return thread
  return { ...thread, messages: isSame ? messages : next, older, wholeUpTo }
}

/**
 * Renews messages that are older than the newest page. `page` ends before the id `before`, and messages that it should contain but doesn't
 * are gone.
 */
export function renewOlder(thread: KnownThread, page: Page, before: number): KnownThread {
  // A page can be empty although older messages follow.
  const since = page.older === null ? 1 : oldestServerId(page.messages) || before
  const pageIds = new Set(page.messages.map(({ id }) => id))
  const isGone = (message: ChatMessage) => serverId(message) >= since && serverId(message) < before && !pageIds.has(message.id)
  const next = page.messages.reduce(replaceMessage, thread)
  return next.messages.some(isGone) ? { ...next, messages: next.messages.filter((message) => !isGone(message)) } : next
}

const isBefore = (message: ChatMessage, first: number) => {
  const id = serverId(message)
  return id > 0 && id < first
}

/** Inserts later or local messages at their places. `messages` keep their order. */
function insertInOrder(messages: ChatMessage[], more: ChatMessage[]): ChatMessage[] {
  const all = [...messages]
  let from = 0
  for (const message of more) {
    while (from < all.length && isAfter(message, all[from]!)) from++
    all.splice(from++, 0, message)
  }
  return all
}

/** Adds a page of older messages at the start of the conversation. */
export function prependOlder(thread: KnownThread, page: Page): KnownThread {
  const oldest = oldestServerId(thread.messages)
  const older = page.messages.filter((message) => serverId(message) < oldest)
  if (!older.length) return thread.older === null ? thread : { ...thread, older: null }
  const messages = attachReplies([...attachReplies(older, thread.messages), ...thread.messages])
  return { ...thread, messages, older: page.older }
}

/** Marks the user's own messages that the other user has read. */
export function markSeen(messages: ChatMessage[], upTo: number): ChatMessage[] {
  const isNews = (message: ChatMessage) => message.mine && !message.seen && serverId(message) > 0 && serverId(message) <= upTo
  return messages.some(isNews) ? messages.map((message) => (isNews(message) ? { ...message, seen: true } : message)) : messages
}

export function seenUpTo(thread: KnownThread, upTo: number): KnownThread {
  const { connected, last } = thread
  const messages = markSeen(thread.messages, upTo)
  const lastIsNews = last?.mine && !last.seen && Number(last.id) <= upTo
  const theirReadUpTo = Math.max(thread.theirReadUpTo ?? 0, upTo)
  if (messages === thread.messages && !lastIsNews && connected && theirReadUpTo === thread.theirReadUpTo) return thread
  return { ...thread, connected: true, theirReadUpTo, messages, last: lastIsNews ? { ...last, seen: true } : last }
}

/**
 * The message that the inbox shows for a conversation. The list may know a newer one than the phone has loaded. An unsent message counts
 * only until there is a newer message, although it stays at the end.
 */
export function lastOf({ messages, last }: Pick<ChatThread, 'messages' | 'last'>, skipMet = false): ChatMessage | undefined {
  const isShown = ({ deleted, system }: ChatMessage) => !deleted && !(skipMet && system?.event === 'met')
  const newestOf = (test: (message: ChatMessage) => unknown) =>
    messages[messages.findLastIndex((message) => isShown(message) && test(message))]
  const end = newestOf(() => true)
  const settled = end?.state && newestOf(({ state }) => !state)
  const newest = settled && settled.at > end.at ? settled : end
  if (!last || (newest && last.deleted)) return newest
  // The list may be older than the deletion of its newest message.
  if (newestServerId(messages) >= Number(last.id)) return newest ?? messages.findLast(serverId)
  return newest && !serverId(newest) && newest.at >= last.at ? newest : last
}
