import { serverNow } from '#/core/clock/serverClock'
import { type UnsentData, waitForState } from '#/core/session/leaving'
import { HOUR } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { useBlockedPeople } from '#/safety/blocks/blockedPeople'
import { lastOf } from '../receive/merge'
import { threadById } from '../threads'
import { changeEntries, entriesOf, entryOf, isOutdated, type OutboxEntry, type SendExtra, useOutbox } from './outboxStore'
import { findLost, hasFile, isOnTheWay, removeEntries, sendAllMessages, sendNewMessages, unsentMessagesRestored } from './sendMessages'
import { rememberWithdrawn, unsoughtMessages } from './withdrawn'

let count = 0
const toBase36 = (value: number) => value.toString(36)
/** The id of a message until the server assigns one, and the idempotency key of every attempt to send it. */
export const newClientId = (): string => `me-${toBase36(serverNow())}-${toBase36(++count)}-${Math.random().toString(36).slice(2, 6)}`

/** Queues a message behind those written before it. */
export function queueMessage(threadId: number, body: string, extra: SendExtra): void {
  const thread = threadById(threadId)
  const before = Math.max((thread && lastOf(thread)?.at) ?? 0, entriesOf(threadId).at(-1)?.at ?? 0)
  const at = Math.max(serverNow(), before + 1)
  const replyId = Number(extra.replyTo?.id) || undefined
  const entry: OutboxEntry = { clientId: newClientId(), threadId, replyId, body, extra, at }
  const hasEarlierFile = entriesOf(threadId).some(hasFile)
  useOutbox.setState(({ entries }) => ({ entries: [...entries, entry] }))
  // Text that has failed belongs before this message, and the server may accept it by now. Nothing waits again for a failed file.
  void (hasEarlierFile ? sendNewMessages(threadId) : sendAllMessages(threadId))
}

/** Sends a message again for the user, in order with all messages that the same limit has held up. */
export function resendMessage(threadId: number, clientId: string): void {
  const { refused, at: chosenAt = 0 } = entryOf(clientId) ?? {}
  const isResentToo = (entry: OutboxEntry) =>
    refused && entry.threadId === threadId && (refused === 'rejected' ? entry.clientId === clientId : entry.refused === refused)
  // Messages written together have one button, below the last of them. They must arrive in their order.
  const isBefore = (entry: OutboxEntry) =>
    entry.threadId === threadId && !entry.refused && entry.at <= chosenAt && entry.at > chosenAt - HOUR
  // The tap ends the limit, whose `until` has prolonged their day.
  const isOld = (entry: OutboxEntry) => isOutdated({ at: entry.at }) && (isBefore(entry) || isResentToo(entry))
  changeEntries(isOld, { at: serverNow() })
  changeEntries(isResentToo, { refused: undefined, until: undefined, tries: undefined, isUnsure: undefined, isOvertaken: undefined })
  void sendAllMessages(threadId)
}

/** Whether the server may accept a refused message by now. */
function isWorthRetrying({ refused, until = 0 }: OutboxEntry): boolean {
  if (refused === 'media_cap' || refused === 'chat_cap') return useWalletStore.getState().gold || until <= serverNow()
  return (refused === 'gold_required' || refused === 'voice_too_long') && useWalletStore.getState().gold
}

/** Sends all waiting messages now instead of at the next round, except those that the server would still refuse. */
function sendOutbox(): void {
  changeEntries(isWorthRetrying, { refused: undefined })
  for (const threadId of new Set(useOutbox.getState().entries.map((entry) => entry.threadId))) void sendAllMessages(threadId)
}

/** Withdrawn messages may have arrived anyway, and are deleted then. */
function deleteWithdrawn(): void {
  const sought = unsoughtMessages().filter((message) => !isOnTheWay(message))
  for (const threadId of new Set(sought.map((message) => message.threadId))) void findLost.runAgain(threadId)
}

/** Sends all unsent messages, and looks for withdrawn ones that have arrived. */
export async function retryOutbox(): Promise<void> {
  deleteWithdrawn()
  // Another phone may have blocked somebody for whom a message waits.
  if (useOutbox.getState().entries.length) await useBlockedPeople.getState().load(true)
  sendOutbox()
}

export const unsentMessages: UnsentData = {
  called: 'leave.messages',
  count: async () => {
    await unsentMessagesRestored()
    return useOutbox.getState().entries.length
  },
  send: () => {
    sendOutbox()
    // Also waits for a slow photo that text has overtaken.
    return waitForState(useOutbox, ({ sending }) => !sending.length)
  },
}

/** Withdraws unsent messages. Returns false if none of them is in the queue. */
export function withdrawMessages(...clientIds: string[]): boolean {
  const entries = clientIds.flatMap((clientId) => entryOf(clientId) ?? [])
  if (!entries.length) return false
  rememberWithdrawn(entries)
  removeEntries(entries)
  deleteWithdrawn()
  return true
}

/** Withdraws all unsent messages of a conversation that the user deletes. */
export const withdrawThreadMessages = (threadId: number): boolean =>
  withdrawMessages(...entriesOf(threadId).map(({ clientId }) => clientId))

/** Removes the refused messages of a conversation whose other user has deleted their account. */
export const dropRefused = (threadId: number): void => removeEntries(entriesOf(threadId).filter(({ refused }) => refused))
