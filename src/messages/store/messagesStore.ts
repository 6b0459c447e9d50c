import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { type ChatThread, toChatMessage } from '#/messages/records'
import { useUnreadStore } from '#/messages/unreadStore'
import { useWalletStore } from '#/rewards/walletStore'
import { chatUser } from './chatUser'
import { capLeft, freshCap } from './firstMessages'
import { withWaiting } from './merge'
import { messageActions } from './messageActions'
import { hearOutbox, useOutbox, waitingIn } from './outbox'
import { sayTrouble } from './sayTrouble'
import type { MessagesState } from './state'
import { threadActions } from './threadActions'

/**
 * The conversations. Screens read them here and change them by these actions only. A change replaces the records that it touches and
 * no others, by which the cache and the lists tell what is new.
 */
export const useMessages = create<MessagesState>()((set, get) => ({
  threads: [],
  inbox: 'loading',
  activity: {},
  ...freshCap(),
  ...messageActions(set, get),
  ...threadActions(set, get),
}))
forgetWithOwner(useMessages)

/** Shows what waits to be sent in its conversation, wherever that has come from. */
function showWaiting({ threads }: MessagesState): void {
  const shown = threads.map((thread) => withWaiting(thread, waitingIn(thread.id)))
  if (shown.some((thread, k) => thread !== threads[k])) useMessages.setState({ threads: shown })
}
useOutbox.subscribe(() => showWaiting(useMessages.getState()))

/** New messages of those conversations that one wants to hear of. */
export const unreadTotal = (threads: readonly ChatThread[]): number =>
  threads.reduce((sum, { unread, request, muted }) => (request || muted ? sum : sum + unread), 0)

useMessages.subscribe((state, { threads: before }) => {
  if (state.threads === before) return
  showWaiting(state)
  const total = unreadTotal(useMessages.getState().threads)
  if (total !== useUnreadStore.getState().total) useUnreadStore.setState({ total })
})

hearOutbox({
  stored: (threadId, message) =>
    useMessages.getState().receiveWire(threadId, toChatMessage({ ...message, sender_id: chatUser() }, chatUser(), null), message.client_id),
  refused: (why, reply, isNews) => {
    if (why === 'chat_cap') {
      const { cap, resets_at } = fieldsOf(reply)
      const { capServer, setCap } = useMessages.getState()
      const until = numberOf(resets_at) ?? capServer?.resetsAt ?? serverNow() + 3_600_000
      setCap({ cap: numberOf(cap) ?? capServer?.cap ?? null, left: 0, resets_at: until })
    }
    if (isNews && (why === 'chat_cap' || why === 'media_cap' || why === 'gold_required')) sayTrouble(why)
  },
})

/** First messages that the person may still write today. */
export function useCapLeft(): number {
  const gold = useWalletStore((wallet) => wallet.gold)
  return useMessages((state) => capLeft(state, gold))
}

export const useThread = (id: number): ChatThread | undefined => useMessages(({ threads }) => threads.find((thread) => thread.id === id))
