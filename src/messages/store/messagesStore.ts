import type { StoreApi, UseBoundStore } from 'zustand'
import { subscribeLocale } from '#/core/i18n/locale'
import { useUnreadStore } from '#/core/unread/unreadStore'
import { officialName } from '#/messages/officialPeople'
import type { ChatThread, ThreadId } from '#/messages/records'
import { onBlocksChanged } from '#/people/blocked'
import { useBlocksStore } from '#/people/blocksStore'
import type { PersonId } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { capLeft, isFirstMessage } from './firstMessages'
import { withUnsentMessages } from './merge'
import { messageActions } from './messageActions'
import { newMatches, useSeenMatches } from './newMatches'
import { withdrawThreadMessages } from './outbox'
import { outboxMessages, useOutbox } from './outboxStore'
import type { MessagesState } from './state'
import { threadActions } from './threadActions'
import { useThreads } from './threads'
import { noteWriters } from './writers'

/*
 * How a message goes through this folder. Each step imports only those before it, so nothing has to register callbacks.
 *
 * 1. `threads` holds what the phone knows of the conversations.
 * 2. The user's changes show there at once, and are sent: new messages in order, by `outbox` and `sendQueue`, and everything else by the
 *    queued writes in `changes`, `reactions` and `threadChanges`.
 * 3. What the server sends passes `acceptMessages`, which lays the user's newer changes over it. `merge` adds it to what is there.
 * 4. This file adds the actions that screens call, the unsent messages, and who is blocked.
 * 5. `sync` reads the list of conversations, which `applyList` treats as `acceptMessages` does messages. `readMessages` reads those of one
 *    conversation, and `live` receives new ones.
 */

/** The conversations. Screens read them here and change them only through these actions. */
export const useMessages = useThreads as UseBoundStore<StoreApi<MessagesState>>
const actions = { ...messageActions, ...threadActions }
useMessages.setState(actions)
// The next user gets the initial state.
Object.assign(useMessages.getInitialState(), actions)

/** The app's own senders have a name in each language. */
function withLocalName(thread: ChatThread): ChatThread {
  const { person, official, support } = thread
  const name = official || support ? officialName(person.name) : person.name
  return name === person.name ? thread : { ...thread, person: { ...person, name } }
}

/**
 * Applies what other stores know better, wherever the conversation came from: its unsent messages, and whether the user has blocked the
 * other one on any phone.
 */
function completeThread(thread: ChatThread, blocked: ReadonlySet<number>): ChatThread {
  const shown = withUnsentMessages(withLocalName(thread), outboxMessages(thread.id, thread.messages))
  const isBlocked = !thread.official && !thread.support && blocked.has(thread.person.id)
  return isBlocked === (thread.blocked ?? false) ? shown : { ...shown, blocked: isBlocked, unread: isBlocked ? 0 : shown.unread }
}

function completeThreads(): void {
  const { threads } = useMessages.getState()
  const blocked = new Set(useBlocksStore.getState().ids)
  const shown = threads.map((thread) => completeThread(thread, blocked))
  if (shown.some((thread, k) => thread !== threads[k])) useMessages.setState({ threads: shown })
}
useOutbox.subscribe(completeThreads)
onBlocksChanged(completeThreads)
subscribeLocale(completeThreads)

/** Nothing that still waits is sent to somebody whom the user has blocked, on whatever phone. */
function withdrawFromBlocked(): void {
  for (const { id, blocked } of useMessages.getState().threads) if (blocked) withdrawThreadMessages(id)
}

/** Number of unread messages, without requests and without muted or blocked conversations. */
export const unreadTotal = (threads: readonly ChatThread[]): number =>
  threads.reduce((sum, { unread, request, muted, blocked }) => (request || muted || blocked ? sum : sum + unread), 0)

useMessages.subscribe(({ threads }, before) => {
  if (threads === before.threads) return
  completeThreads()
  withdrawFromBlocked()
  updateUnreadCounts()
  noteWriters(threads)
})
useSeenMatches.subscribe(updateUnreadCounts)

function updateUnreadCounts(): void {
  const { threads } = useMessages.getState()
  const { ids: seen } = useSeenMatches.getState()
  const [total, matches] = [unreadTotal(threads), newMatches(threads, seen).length]
  const known = useUnreadStore.getState()
  if (total !== known.total || matches !== known.matches) useUnreadStore.setState({ total, matches })
}

/** Whether the daily limit forbids to write here, because it would be a first message. */
export const isCapped = (thread: ChatThread): boolean =>
  isFirstMessage(thread) && capLeft(useMessages.getState(), useWalletStore.getState().gold) <= 0

/** First messages that the user may still send today. */
export function useCapLeft(): number {
  const gold = useWalletStore((wallet) => wallet.gold)
  return useMessages((state) => capLeft(state, gold))
}

/** The conversation with a person, if there is one. Its id is not the person's. */
export const threadWith = (threads: readonly ChatThread[], personId: PersonId): ChatThread | undefined =>
  threads.find(({ official, support, person }) => !official && !support && person.id === personId)

export const useThread = (id: ThreadId): ChatThread | undefined => useMessages(({ threads }) => threads.find((thread) => thread.id === id))
