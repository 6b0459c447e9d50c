import { create } from 'zustand'
import { subscribeLocale } from '#/core/i18n/locale'
import { useUnreadStore } from '#/core/unread/unreadStore'
import type { ChatThread, ThreadId } from '#/messages/records'
import { onBlocksChanged } from '#/people/blocked'
import type { PersonId } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { messageActions } from './change/messageActions'
import { threadActions } from './change/threadActions'
import { capLeft, isFirstMessage } from './firstMessages'
import { newMatches, useSeenMatches } from './list/newMatches'
import { withdrawThreadMessages } from './send/outbox'
import { useOutbox } from './send/outboxStore'
import type { MessagesState } from './state'
import { allThreads, knownData } from './threads'
import { noteWriters } from './writers'

/*
 * Messages flow one way: `threads` holds what the server has said and the user has done, and everything below changes it there. From this,
 * `showThread` derives what `useMessages` shows.
 *
 * - `receive/`: `live` gets new messages from the socket, and `readMessages` reads pages of them. All pass `acceptMessages`, which lays the
 *   user's newer changes over them. `merge` adds them to the conversation.
 * - `list/`: `sync` reads the list of conversations, and `applyList` merges it. `cacheWriter` stores them for the next start.
 * - `change/`: `messageActions` and `threadActions` show at once what the user does. `messageChanges`, `reactions` and `threadChanges`
 *   keep it until the server has it.
 * - `send/`: `outbox` keeps new messages, and `sendMessages` sends them in order.
 */

/** The conversations. Screens read them here and change them only through these actions. */
export const useMessages = create<MessagesState>()(() => ({
  ...knownData.getState(),
  threads: allThreads(),
  ...messageActions,
  ...threadActions,
}))

const showThreads = () => useMessages.setState({ threads: allThreads() })
knownData.subscribe(({ threads, ...others }, before) =>
  useMessages.setState(threads === before.threads ? others : { ...others, threads: allThreads() }),
)
useOutbox.subscribe(showThreads)
onBlocksChanged(showThreads)
subscribeLocale(showThreads)

/** Nothing that still waits is sent to somebody whom the user has blocked, on whatever phone. */
function withdrawFromBlocked(): void {
  for (const { id, blocked } of useMessages.getState().threads) if (blocked) withdrawThreadMessages(id)
}

/** Number of unread messages, without requests and without muted or blocked conversations. */
export const unreadTotal = (threads: readonly ChatThread[]): number =>
  threads.reduce((sum, { unread, request, muted, blocked }) => (request || muted || blocked ? sum : sum + unread), 0)

useMessages.subscribe(({ threads }, before) => {
  if (threads === before.threads) return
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
