import { kindInfo } from '#/messages/kinds'
import { type ChatMessage, type KnownThread, previewFromWire, toThread } from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { eraseMessage } from '../change/messageChanges'
import { isSameRecord, lastOf, markSeen, replaceMessage } from '../receive/merge'

// Merges the server's list of conversations with the phone's. As in `merge.ts`, all functions are pure, and unchanged records stay the same
// objects.

/** Updates a conversation from its row in the server's list. Null: the other user's account is gone. */
export function mergeThread(known: KnownThread | undefined, row: ApiConversation): KnownThread | null {
  const fresh = toThread(row, [])
  if (!fresh) return null
  const last = previewFromWire(row)
  const theirReadUpTo = row.their_read_up_to ?? null
  const archivedUpTo = fresh.archived ? (known?.archivedUpTo ?? row.last?.message_id ?? 0) : undefined
  if (!known) return { ...fresh, last, theirReadUpTo, archivedUpTo }
  const next: KnownThread = {
    ...known,
    person: isSameRecord(known.person, fresh.person) ? known.person : fresh.person,
    last: isSameRecord(known.last, last) ? known.last : last,
    messages: theirReadUpTo === null ? known.messages : markSeen(known.messages, theirReadUpTo),
    connected: known.connected || fresh.connected,
    members: fresh.members,
    muted: fresh.muted,
    archived: fresh.archived,
    archivedUpTo,
    ended: undefined,
    unseen: fresh.unseen,
    // If the newest message was deleted on another phone, the list ends before it, and it must not count as a later one.
    countedUpTo: Math.max(known.countedUpTo, fresh.countedUpTo),
    theirReadUpTo,
  }
  // The phone may have missed the deletion. But some messages have no preview anyway.
  const hasPreview = ({ text, kind }: ChatMessage) => text || kindInfo(kind).listSign
  const gone = last?.deleted && known.messages.findLast((message) => message.id === last.id && !message.deleted && hasPreview(message))
  if (gone) return replaceMessage(next, eraseMessage(gone))
  return (Object.keys(next) as (keyof KnownThread)[]).every((name) => next[name] === known[name]) ? known : next
}

/**
 * Sorts conversations by their last message, because the list comes in pages, and the phone may know a newer message. Those without messages
 * stay before the next one of their page: only the server knows their time.
 */
export function newestFirst(...pages: readonly KnownThread[][]): KnownThread[] {
  const saidAt = new Map<KnownThread, number>()
  for (const page of pages) {
    let at = 0
    for (const thread of page.toReversed()) {
      at = lastOf(thread, true)?.at ?? at
      saidAt.set(thread, at)
    }
  }
  return pages.flat().sort((one, other) => saidAt.get(other)! - saidAt.get(one)!)
}

/** The server's list without deleted accounts, and the conversations that it lacks, as `left` returns them. */
export function mergeThreadList(
  threads: KnownThread[],
  rows: ApiConversation[],
  left: (thread: KnownThread) => KnownThread | null,
): KnownThread[] {
  const known = new Map(threads.map((thread) => [thread.id, thread]))
  const listed = rows.flatMap((row) => mergeThread(known.get(row.id), row) ?? [])
  const ids = new Set(rows.map(({ id }) => id))
  const next = newestFirst(
    listed,
    threads.flatMap((thread) => (ids.has(thread.id) ? [] : (left(thread) ?? []))),
  )
  return next.length === threads.length && next.every((thread, k) => thread === threads[k]) ? threads : next
}
