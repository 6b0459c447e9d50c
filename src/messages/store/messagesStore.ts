import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { resetPerUser } from '#/core/storage/persistedStore'
import { useUnreadStore } from '#/core/unread/unreadStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { HOUR } from '#/lib/time'
import { officialName } from '#/messages/officialPeople'
import { type ChatThread, type ThreadId, toChatMessage } from '#/messages/records'
import { onBlocksChanged } from '#/people/blocked'
import { useBlocksStore } from '#/people/blocksStore'
import type { PersonId } from '#/people/person'
import { useWalletStore } from '#/rewards/walletStore'
import { subscribeLocale } from '#/ui/i18n/locale'
import { chatUserId } from './chatUserId'
import { capLeft, freshCap, isFirstMessage, useCapCounts } from './firstMessages'
import { withPending } from './merge'
import { messageActions } from './messageActions'
import { newMatches, useSeenMatches } from './newMatches'
import { provideOutboxCallbacks, withdrawAll } from './outbox'
import { useOutbox, waitingIn } from './outboxStore'
import { showActionError } from './showActionError'
import type { MessagesState } from './state'
import { threadActions } from './threadActions'
import { noteWriters } from './writers'

/**
 * The conversations. Screens read them here and change them only through these actions. A change replaces only the objects that it touches,
 * which is how the cache and the lists detect what is new.
 */
export const useMessages = create<MessagesState>()((set, get) => ({
  threads: [],
  inbox: 'loading',
  activity: {},
  ...freshCap(),
  ...messageActions(set, get),
  ...threadActions(set, get),
}))
resetPerUser(useMessages)
// Not in the initial state, which the next user gets.
useMessages.setState(useCapCounts.getState())

/** The app's own senders have a name in each language. */
function inLanguage(thread: ChatThread): ChatThread {
  const { person, official, support } = thread
  const name = official || support ? officialName(person.name) : person.name
  return name === person.name ? thread : { ...thread, person: { ...person, name } }
}

/**
 * Applies what other stores know better, wherever the conversation came from: its unsent messages, and whether the user has blocked the
 * other one on any phone.
 */
function inStep(thread: ChatThread, blocked: ReadonlySet<number>): ChatThread {
  const shown = withPending(inLanguage(thread), waitingIn(thread.id))
  const isBlocked = !thread.official && !thread.support && blocked.has(thread.person.id)
  return isBlocked === (thread.blocked ?? false) ? shown : { ...shown, blocked: isBlocked, unread: isBlocked ? 0 : shown.unread }
}

function bringInStep(): void {
  const { threads } = useMessages.getState()
  const blocked = new Set(useBlocksStore.getState().ids)
  const shown = threads.map((thread) => inStep(thread, blocked))
  if (shown.some((thread, k) => thread !== threads[k])) useMessages.setState({ threads: shown })
}
useOutbox.subscribe(bringInStep)
onBlocksChanged(bringInStep)
subscribeLocale(bringInStep)

/** Nothing that still waits is sent to somebody whom the user has blocked, on whatever phone. */
function withdrawFromBlocked(): void {
  for (const { id, blocked } of useMessages.getState().threads) if (blocked) withdrawAll(id)
}

/** Number of unread messages, without requests and without muted or blocked conversations. */
export const unreadTotal = (threads: readonly ChatThread[]): number =>
  threads.reduce((sum, { unread, request, muted, blocked }) => (request || muted || blocked ? sum : sum + unread), 0)

useMessages.subscribe(({ threads }, before) => {
  if (threads === before.threads) return
  bringInStep()
  withdrawFromBlocked()
  countNews()
  noteWriters(threads)
})
useSeenMatches.subscribe(countNews)

function countNews(): void {
  const { threads } = useMessages.getState()
  const { ids: seen } = useSeenMatches.getState()
  const [total, matches] = [unreadTotal(threads), newMatches(threads, seen).length]
  const known = useUnreadStore.getState()
  if (total !== known.total || matches !== known.matches) useUnreadStore.setState({ total, matches })
}

provideOutboxCallbacks({
  stored: (threadId, message) =>
    useMessages
      .getState()
      .receiveWire(threadId, toChatMessage({ ...message, sender_id: chatUserId() }, chatUserId(), null), message.client_id),
  refused: (why, reply, isNews) => {
    if (why === 'chat_cap') {
      const { cap, resets_at } = fieldsOf(reply)
      const { capServer, setCap } = useMessages.getState()
      const until = numberOf(resets_at) ?? capServer?.resetsAt ?? serverNow() + HOUR
      setCap({ cap: numberOf(cap) ?? capServer?.cap ?? null, left: 0, resets_at: until })
    }
    if (isNews && (why === 'chat_cap' || why === 'media_cap' || why === 'gold_required')) showActionError(why)
  },
})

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
