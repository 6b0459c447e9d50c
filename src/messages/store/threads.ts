import { create, type StoreApi, type UseBoundStore } from 'zustand'
import { oldestOpenRead } from '#/core/net/openReads'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { freshCap, useCapCounts } from './firstMessages'
import { hasEveryMessage } from './receive/continuity'
import { putMessage } from './receive/merge'
import type { MessageActions, MessagesData, MessagesState, ThreadActions } from './state'

/**
 * The conversations. Screens use `useMessages`, which is this store with its actions. A change replaces only the objects that it touches,
 * which is how the cache and the lists detect what is new.
 */
export const useThreads = create<MessagesData>()(() => ({ threads: [], inbox: 'loading', activity: {}, ...freshCap() }))
resetPerUser(useThreads)
// Not in the initial state, which the next user gets.
useThreads.setState(useCapCounts.getState())

/** Completes the store. Its actions send messages, and what sends them also changes this store, so they can't be created here. */
export function withActions(actions: MessageActions & ThreadActions): UseBoundStore<StoreApi<MessagesState>> {
  for (const state of [useThreads.getInitialState(), useThreads.getState()]) Object.assign(state, actions)
  return useThreads as UseBoundStore<StoreApi<MessagesState>>
}

export const threadById = (id: number): ChatThread | undefined => useThreads.getState().threads.find((thread) => thread.id === id)

export const changeThreads = (change: (threads: ChatThread[]) => ChatThread[]): void =>
  useThreads.setState((state) => {
    const threads = change(state.threads)
    return threads === state.threads ? state : { threads }
  })

/** Does nothing if the conversation isn't loaded. */
export const changeThread = (id: number, change: (thread: ChatThread) => ChatThread): void =>
  changeThreads((threads) => {
    const before = threads.find((thread) => thread.id === id)
    const after = before && change(before)
    return after === before ? threads : threads.map((thread) => (thread === before ? after! : thread))
  })

/** Shows a message that either user has just sent. */
export const showNewMessage = (id: number, message: ChatMessage): void =>
  changeThread(id, (thread) => putMessage(thread, message, hasEveryMessage(id)))

/** By conversation: lists that were being read at this time can't remove it. */
const keptUntil = perUserMemory(() => new Map<number, number>())
/** Keeps a conversation that a list may lack, because it is open or has just begun. Returns a function that ends this for later lists. */
export function keepThread(id: number): () => void {
  keptUntil().set(id, Number.POSITIVE_INFINITY)
  return () => void keptUntil().set(id, performance.now())
}
/** Whether a list that is being applied can't remove it. */
export const isKeptLocally = (id: number): boolean => (keptUntil().get(id) ?? Number.NEGATIVE_INFINITY) >= oldestOpenRead()
/** Whether it was open, or has begun, since the app started. */
export const wasKept = (id: number): boolean => keptUntil().has(id)
