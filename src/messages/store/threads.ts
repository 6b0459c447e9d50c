import { createStore } from 'zustand'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { officialName } from '#/messages/officialPeople'
import type { ChatMessage, ChatThread, KnownThread } from '#/messages/records'
import { isBlocked } from '#/people/blocked'
import { freshCap, useCapCounts } from './firstMessages'
import { hasEveryMessage } from './receive/continuity'
import { countUnread, putMessage } from './receive/merge'
import { outboxMessages } from './send/outboxStore'
import type { KnownData } from './state'

/**
 * What the server has said, and what the user has done. A change replaces only the objects that it touches, which is how the cache and the
 * lists detect what is new. To read a conversation, use `useMessages` or `threadById`, which add what follows from it (`showThread`).
 */
export const knownData = createStore<KnownData>()(() => ({ threads: [], inbox: 'loading', hasList: false, activity: {}, ...freshCap() }))
resetPerUser(knownData)
// Not in the initial state, which the next user gets.
knownData.setState(useCapCounts.getState())

export const changeThreads = (change: (threads: KnownThread[]) => KnownThread[]): void =>
  knownData.setState((state) => {
    const threads = change(state.threads)
    return threads === state.threads ? state : { threads }
  })

/** Does nothing if the conversation isn't loaded. */
export const changeThread = (id: number, change: (thread: KnownThread) => KnownThread): void =>
  changeThreads((threads) => {
    const before = threads.find((thread) => thread.id === id)
    const after = before && change(before)
    return after === before ? threads : threads.map((thread) => (thread === before ? after! : thread))
  })

/** Shows a message that either user has just sent. Its conversation becomes the first one, as in the next list from the server. */
export const showNewMessage = (id: number, message: ChatMessage): void =>
  changeThreads((threads) => {
    const before = threads.find((thread) => thread.id === id)
    const after = before && putMessage(before, message, hasEveryMessage(id))
    return after && after !== before ? [after, ...threads.filter((thread) => thread !== before)] : threads
  })

/** The last result for each list of messages and each conversation, so that nothing is rendered again without a change. */
const joinedLists = new WeakMap<ChatMessage[], ChatMessage[]>()
const shownThreads = new WeakMap<KnownThread, ChatThread>()

function withUnsent(messages: ChatMessage[], unsent: readonly ChatMessage[]): ChatMessage[] {
  if (!unsent.length) return messages
  const before = joinedLists.get(messages)
  if (before?.length === messages.length + unsent.length && unsent.every((message, k) => message === before[messages.length + k]))
    return before
  const joined = [...messages, ...unsent]
  joinedLists.set(messages, joined)
  return joined
}

/** A conversation as screens show it. It follows from what the phone knows, the outbox, the blocked people and the language. */
export function showThread(thread: KnownThread): ChatThread {
  const { id, person, official, support } = thread
  const isApp = official || support
  const name = isApp ? officialName(person.name) : person.name
  const blocked = !isApp && isBlocked(person.id)
  const messages = withUnsent(thread.messages, outboxMessages(id, thread.messages))
  const before = shownThreads.get(thread)
  if (before?.person.name === name && before.blocked === blocked && before.messages === messages) return before
  const shown = { ...thread, person: name === person.name ? person : { ...person, name }, blocked, messages }
  const next = { ...shown, unread: countUnread(shown) }
  shownThreads.set(thread, next)
  return next
}

let lastList: ChatThread[] = []
/** The same list as before if no conversation has changed. */
export function allThreads(): ChatThread[] {
  const next = knownData.getState().threads.map(showThread)
  if (next.length !== lastList.length || next.some((thread, k) => thread !== lastList[k])) lastList = next
  return lastList
}

export function threadById(id: number): ChatThread | undefined {
  const thread = knownData.getState().threads.find((known) => known.id === id)
  return thread && showThread(thread)
}

/** By conversation: lists that were requested before this time can't remove it. */
const keptUntil = perUserMemory(() => new Map<number, number>())
/** Keeps a conversation that a list may lack, because it is open or has just begun. Returns a function that ends this for later lists. */
export function keepThread(id: number): () => void {
  keptUntil().set(id, Number.POSITIVE_INFINITY)
  return () => void keptUntil().set(id, performance.now())
}
/** Whether a list that was requested at this time can't remove it. */
export const isKeptLocally = (id: number, requestedAt: number): boolean => (keptUntil().get(id) ?? Number.NEGATIVE_INFINITY) >= requestedAt
/** Whether it was open, or has begun, since the app started. */
export const wasKept = (id: number): boolean => keptUntil().has(id)
