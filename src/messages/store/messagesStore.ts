import { subscribeLocale } from '#/core/i18n/locale'
import { useUnreadStore } from '#/core/unread/unreadStore'
import { officialName } from '#/messages/officialPeople'
import type { ChatThread, ThreadId } from '#/messages/records'
import { onBlocksChanged } from '#/people/blocked'
import { useBlocksStore } from '#/people/blocksStore'
import type { PersonId } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { messageActions } from './change/messageActions'
import { threadActions } from './change/threadActions'
import { capLeft, isFirstMessage } from './firstMessages'
import { newMatches, useSeenMatches } from './list/newMatches'
import { countUnread, withUnsentMessages } from './receive/merge'
import { withdrawThreadMessages } from './send/outbox'
import { outboxMessages, useOutbox } from './send/outboxStore'
import { withActions } from './threads'
import { noteWriters } from './writers'

/*
 * Where to find what happens to messages. `threads` holds the conversations, and everything below changes them there.
 *
 * - `receive/`: `live` gets new messages from the socket, and `readMessages` reads pages of them. All pass `acceptMessages`, which lays the
 *   user's newer changes over them. `merge` adds them to the conversation.
 * - `list/`: `sync` reads the list of conversations, and `applyList` merges it. `cacheWriter` stores them for the next start.
 * - `change/`: `messageActions` and `threadActions` show at once what the user does. `messageChanges`, `reactions` and `threadChanges`
 *   keep it until the server has it.
 * - `send/`: `outbox` keeps new messages, and `sendMessages` sends them in order.
 */

/** The conversations. Screens read them here and change them only through these actions. */
export const useMessages = withActions({ ...messageActions, ...threadActions })

/** The app's own senders have a name in each language. */
function withLocalName(thread: ChatThread): ChatThread {
  const { person, official, support } = thread
  const name = official || support ? officialName(person.name) : person.name
  return name === person.name ? thread : { ...thread, person: { ...person, name } }
}

/** Adds what other stores know of a conversation, and counts its unread messages. */
function completeThread(thread: ChatThread, blockedIds: ReadonlySet<number>): ChatThread {
  const blocked = !thread.official && !thread.support && blockedIds.has(thread.person.id)
  const shown = withUnsentMessages(withLocalName(thread), outboxMessages(thread.id, thread.messages))
  const next = { ...shown, blocked, unseen: thread.unseen ?? thread.unread }
  const unread = countUnread(next)
  const isSame = blocked === (thread.blocked ?? false) && next.unseen === thread.unseen && unread === thread.unread
  return isSame ? shown : { ...next, unread }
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
