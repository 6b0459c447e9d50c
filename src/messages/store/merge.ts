import {
  attachReplies,
  type ChatMessage,
  type ChatPhoto,
  type ChatThread,
  previewFromWire,
  quoteOf,
  replyRef,
  toThread,
} from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { bilingual } from '#/ui/i18n/bilingual'
import type { MessagesPage } from './chatApi'

// Where the phone's messages and the server's meet. Everything here is a pure function: who calls it says what is newer. A thread's
// messages stand in the server's order, the lines that only this phone knows among them by their time, and what waits to be sent last.
// What doesn't change stays the same object: the screens and the cache tell by that what is new.

/** The server's number of a message; 0 for one that the server doesn't have. */
export const serverId = ({ id, state }: ChatMessage): number => (state || !/^\d+$/.test(id) ? 0 : Number(id))

/** What is looked for is nearly always near the end. */
function lastIndex(messages: readonly ChatMessage[], test: (message: ChatMessage) => unknown): number {
  let at = messages.length - 1
  while (at >= 0 && !test(messages[at]!)) at--
  return at
}

const idAt = (message: ChatMessage | undefined) => (message ? serverId(message) : 0)
export const newestServerId = (messages: readonly ChatMessage[]): number => idAt(messages[lastIndex(messages, serverId)])
/** The newest message that the phone knows of, which the list may have told alone. */
export const newestIn = (thread?: ChatThread): number => Math.max(newestServerId(thread?.messages ?? []), Number(thread?.last?.id ?? 0))
export const oldestServerId = (messages: readonly ChatMessage[]): number => idAt(messages.find(serverId))

/** All that one sees of a message. */
const look = (message: ChatMessage) =>
  JSON.stringify([
    message.id,
    message.text.fa,
    message.deleted,
    message.editedAt,
    message.seen,
    message.kind,
    [message.voice?.src, message.voice?.played, message.photo?.src, message.photo?.w, message.post?.id, message.game, message.notice],
    [message.replyTo?.id, message.replyTo?.text.fa, message.replyTo?.kind],
    [message.reactions, message.reactionCounts, message.myReaction ?? null],
  ])
export const sameMessage = (one: ChatMessage, other: ChatMessage): boolean => one === other || look(one) === look(other)

/** A picture whose size the server didn't tell has the one that is known. */
export const withSize = (photo: ChatPhoto | undefined, known: Pick<ChatPhoto, 'w' | 'h'> | undefined): ChatPhoto | undefined =>
  photo && !photo.w && known ? { ...photo, w: known.w, h: known.h } : photo

/** The server's copy of a message that the phone has, with what only the phone knows of it. */
function renewed(known: ChatMessage, copy: ChatMessage): ChatMessage {
  const next: ChatMessage = {
    ...copy,
    clientId: known.clientId ?? copy.clientId,
    replyTo: copy.replyTo ?? known.replyTo,
    seen: known.seen || copy.seen,
    photo: withSize(copy.photo, known.photo),
    voice: copy.voice && known.voice?.played ? { ...copy.voice, played: true } : copy.voice,
  }
  return sameMessage(known, next) ? known : next
}

const change = (messages: ChatMessage[], at: number, message: ChatMessage) =>
  messages[at] === message ? messages : [...messages.slice(0, at), message, ...messages.slice(at + 1)]

const withMessages = (thread: ChatThread, messages: ChatMessage[]) => (messages === thread.messages ? thread : { ...thread, messages })

const isSameRecord = (one: unknown, other: unknown) => one === other || JSON.stringify(one) === JSON.stringify(other)

/** Changes one message, and what else quotes it. */
export function changeMessage(thread: ChatThread, id: string, to: (message: ChatMessage) => ChatMessage): ChatThread {
  const at = lastIndex(thread.messages, (message) => message.id === id)
  const before = thread.messages[at]
  if (!before) return thread
  const after = to(before)
  const messages = change(thread.messages, at, after)
  const quote = { ...quoteOf(after), id }
  if (isSameRecord(quoteOf(before), quote)) return withMessages(thread, messages)
  const quoting = messages.map((message) => (message.replyTo?.id === id ? { ...message, replyTo: quote } : message))
  return { ...thread, messages: quoting }
}

/** Puts what waits to be sent at the end, in place of what stood there. */
export function withWaiting(thread: ChatThread, waiting: readonly ChatMessage[]): ChatThread {
  const { messages } = thread
  const settled = lastIndex(messages, ({ state }) => !state) + 1
  if (messages.length - settled === waiting.length && waiting.every((message, k) => message === messages[settled + k])) return thread
  return { ...thread, messages: [...messages.slice(0, settled), ...waiting] }
}

/** Whether a message that has a number, or an hour, belongs after another. */
const isAfter = (one: ChatMessage, other: ChatMessage) => {
  const [a, b] = [serverId(one), serverId(other)]
  return a && b ? a > b : one.at > other.at
}

/**
 * Takes in a message that was just sent, by whomever. It has its place by its number: the echo of an own message may come after the
 * answer to it. `isWhole`: nothing can have been missed between it and the one before.
 */
export function putMessage(thread: ChatThread, message: ChatMessage, isWhole = true): ChatThread {
  const { messages } = thread
  const known = lastIndex(messages, ({ id }) => id === message.id)
  if (known >= 0) {
    const before = messages[known]!
    // What was sent can't undo what became of it since.
    if (before.deleted || (before.editedAt && !message.editedAt)) return thread
    return withMessages(thread, change(messages, known, renewed(before, message)))
  }
  const rest = [...messages]
  let at = rest.length
  while (at > 0 && (rest[at - 1]!.state || isAfter(rest[at - 1]!, message))) at--
  const replyTo = message.replyTo ?? (message.replyToId ? replyRef(rest, message.replyToId) : undefined)
  rest.splice(at, 0, replyTo ? { ...message, replyTo } : message)
  const wholeUpTo = thread.wholeUpTo ?? (isWhole ? undefined : newestServerId(messages))
  // The list may have come before the message that it counts.
  const isCounted = message.mine || (serverId(message) > 0 && serverId(message) <= Number(thread.last?.id ?? 0))
  return { ...thread, messages: rest, wholeUpTo, unread: thread.unread + (isCounted ? 0 : 1) }
}

/** Takes messages that were deleted before the user read them out of the unread count. `isCounted`: the count still includes them. */
export function countDeleted(thread: ChatThread, isCounted: (message: ChatMessage) => boolean): ChatThread {
  const { messages, unread } = thread
  let [left, gone] = [unread, 0]
  for (let k = messages.length - 1; k >= 0 && left > 0; k--) {
    const message = messages[k]!
    if (message.mine || !serverId(message) || (message.deleted && !isCounted(message))) continue
    left--
    if (message.deleted) gone++
  }
  return gone ? { ...thread, unread: unread - gone } : thread
}

/** Takes in what has become of a message: an edit, its deletion, a reaction. */
export function replaceMessage(thread: ChatThread, message: ChatMessage): ChatThread {
  const before = thread.messages.find(({ id }) => id === message.id)
  const replaced = changeMessage(thread, message.id, (known) => renewed(known, message))
  const changed = message.deleted && !before?.deleted ? countDeleted(replaced, ({ id }) => id === message.id) : replaced
  const { last, pinnedId } = changed
  const next = { ...changed }
  // The list quotes it, too.
  if (last?.id === message.id) {
    const text = message.deleted || last.kind ? '' : message.text.fa
    if (last.deleted !== message.deleted || last.text !== text) next.last = { ...last, text, deleted: message.deleted }
  }
  if (message.deleted && pinnedId === message.id) next.pinnedId = undefined
  return next.last === last && next.pinnedId === pinnedId ? changed : next
}

/** What is known of a page beside itself. */
interface PageContext {
  /** The newest message of the thread when the page was asked for: later ones are newer than the page. */
  newestAsked: number
  /** The phone has heard everything since it asked. */
  isWhole: boolean
  /** Whether a message has changed here since, so that the page's copy is old. */
  isAhead: (id: string) => boolean
}

/** Lays the newest page over a thread. Where both don't meet, the older messages go: scrolling up brings them again without a gap. */
export function mergePage(thread: ChatThread, page: MessagesPage, { newestAsked, isWhole, isAhead }: PageContext): ChatThread {
  const { messages } = thread
  const first = page.messages[0] ? serverId(page.messages[0]) : 0
  const last = newestServerId(page.messages)
  const meets = first > 0 && page.older !== null && (thread.wholeUpTo ?? newestServerId(messages)) >= first

  // Only the end of a long thread is gone through.
  let from = messages.length
  while (from > 0 && !isBefore(messages[from - 1]!, first)) from--
  const end = messages.slice(from)
  const known = new Map(end.map((message) => [message.id, message]))
  const copies = attachReplies(page.messages, messages).map((copy) => {
    const before = known.get(copy.id)
    return !before ? copy : isAhead(copy.id) ? before : renewed(before, copy)
  })
  const since = Math.max(last, newestAsked)
  const own = end.filter((message) => !message.state && (!serverId(message) || serverId(message) > since))
  const waiting = end.filter(({ state }) => state)

  const head = messages.slice(0, from)
  const kept = meets ? head : head.filter((message) => !serverId(message))
  const older = meets && kept.some(serverId) ? thread.older : page.older
  const next = [...kept, ...interleave(copies, own), ...waiting]
  const wholeUpTo = isWhole ? undefined : last
  const isSame = next.length === messages.length && next.every((message, k) => message === messages[k])
  if (isSame && older === thread.older && wholeUpTo === thread.wholeUpTo) return thread
  return { ...thread, messages: isSame ? messages : next, older, wholeUpTo }
}

const isBefore = (message: ChatMessage, first: number) => {
  const id = serverId(message)
  return id > 0 && id < first
}

/** Puts each of some later or local messages where it belongs among the others, which keep their order. */
function interleave(messages: ChatMessage[], more: ChatMessage[]): ChatMessage[] {
  const all = [...messages]
  let from = 0
  for (const message of more) {
    while (from < all.length && isAfter(message, all[from]!)) from++
    all.splice(from++, 0, message)
  }
  return all
}

/** Puts a page of older messages before those of the thread. */
export function prependOlder(thread: ChatThread, page: MessagesPage): ChatThread {
  const oldest = oldestServerId(thread.messages)
  const older = page.messages.filter((message) => serverId(message) < oldest)
  if (!older.length) return thread.older === null ? thread : { ...thread, older: null }
  const messages = attachReplies([...attachReplies(older, thread.messages), ...thread.messages])
  return { ...thread, messages, older: page.older }
}

/** Marks the own messages that the other one has read. */
function markSeen(messages: ChatMessage[], upTo: number): ChatMessage[] {
  const isNews = (message: ChatMessage) => message.mine && !message.seen && serverId(message) > 0 && serverId(message) <= upTo
  return messages.some(isNews) ? messages.map((message) => (isNews(message) ? { ...message, seen: true } : message)) : messages
}

export function seenUpTo(thread: ChatThread, upTo: number): ChatThread {
  const { connected, last } = thread
  const messages = markSeen(thread.messages, upTo)
  const lastIsNews = last?.mine && !last.seen && Number(last.id) <= upTo
  const theirReadUpTo = Math.max(thread.theirReadUpTo ?? 0, upTo)
  if (messages === thread.messages && !lastIsNews && connected && theirReadUpTo === thread.theirReadUpTo) return thread
  return { ...thread, connected: true, theirReadUpTo, messages, last: lastIsNews ? { ...last, seen: true } : last }
}

/** Brings a conversation in line with its row of the server's list. Null: there is nobody to talk with any more. */
export function mergeThread(known: ChatThread | undefined, row: ApiConversation): ChatThread | null {
  const fresh = toThread(row, [])
  if (!fresh) return null
  const last = previewFromWire(row)
  const theirReadUpTo = row.their_read_up_to ?? null
  if (!known) return { ...fresh, last, theirReadUpTo }
  const next: ChatThread = {
    ...known,
    person: isSameRecord(known.person, fresh.person) ? known.person : fresh.person,
    last: isSameRecord(known.last, last) ? known.last : last,
    messages: theirReadUpTo === null ? known.messages : markSeen(known.messages, theirReadUpTo),
    connected: known.connected || fresh.connected,
    members: fresh.members,
    muted: fresh.muted,
    archived: fresh.archived,
    // The list may be older than what has come since it was asked for.
    unread: known.blocked || (last && newestServerId(known.messages) > Number(last.id)) ? known.unread : fresh.unread,
    theirReadUpTo,
  }
  return (Object.keys(next) as (keyof ChatThread)[]).every((name) => next[name] === known[name]) ? known : next
}

/** The server's list, and after it what it doesn't name: `stays` says what may be missing there. */
export function mergeThreadList(threads: ChatThread[], rows: ApiConversation[], stays: (thread: ChatThread) => boolean): ChatThread[] {
  const known = new Map(threads.map((thread) => [thread.id, thread]))
  const listed = rows.flatMap((row) => mergeThread(known.get(row.id), row) ?? [])
  const ids = new Set(listed.map(({ id }) => id))
  const next = [...listed, ...threads.filter((thread) => !ids.has(thread.id) && stays(thread))]
  return next.length === threads.length && next.every((thread) => known.get(thread.id) === thread) ? threads : next
}

/** The message that stands for a conversation in the inbox; the list may know of a newer one than the phone holds. */
export function lastOf({ messages, last }: ChatThread, skipMet = false): ChatMessage | undefined {
  const newest = messages[lastIndex(messages, ({ deleted, system }) => !deleted && !(skipMet && system?.event === 'met'))]
  if (!last) return newest
  if (newest && (!serverId(newest) || serverId(newest) >= Number(last.id) || last.deleted)) return newest
  return { ...last, text: bilingual(last.text) }
}
