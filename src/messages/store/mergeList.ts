import { type ChatThread, previewFromWire, toThread } from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { isSameRecord, markSeen, newestServerId } from './merge'

// Merges the server's list of conversations with the phone's. As in `merge.ts`, all functions are pure, and unchanged records stay the same
// objects.

export type ListedConversation = ApiConversation & Pick<ChatThread, 'skipped'>

/**
 * Unread messages that don't count, because the user has archived the conversation. A new message ends that on the server, so in a
 * conversation that another phone has archived, all are older.
 */
export function skippedIn(known: ChatThread | undefined, { unread, last, archived }: ApiConversation): ChatThread['skipped'] {
  const newest = last?.message_id ?? 0
  if (archived && !known?.archived) return unread ? { count: unread, upTo: newest } : undefined
  const skipped = known?.skipped
  if (!skipped || unread > skipped.count) return skipped
  // If later messages are unread and the count isn't higher, the skipped ones were read on another phone.
  if (!unread || !(last?.mine || newest <= skipped.upTo)) return undefined
  return unread === skipped.count ? skipped : { ...skipped, count: unread }
}

/** Updates a conversation from its row in the server's list. Null: the other user's account is gone. */
export function mergeThread(known: ChatThread | undefined, { skipped, ...row }: ListedConversation): ChatThread | null {
  const fresh = toThread(row, [])
  if (!fresh) return null
  const last = previewFromWire(row)
  const theirReadUpTo = row.their_read_up_to ?? null
  if (!known) return { ...fresh, skipped, last, theirReadUpTo }
  const next: ChatThread = {
    ...known,
    person: isSameRecord(known.person, fresh.person) ? known.person : fresh.person,
    last: isSameRecord(known.last, last) ? known.last : last,
    messages: theirReadUpTo === null ? known.messages : markSeen(known.messages, theirReadUpTo),
    connected: known.connected || fresh.connected,
    members: fresh.members,
    muted: fresh.muted,
    archived: fresh.archived,
    skipped,
    // Newer messages may have arrived since the list was requested.
    unread: known.blocked || (last && newestServerId(known.messages) > Number(last.id)) ? known.unread : fresh.unread,
    theirReadUpTo,
  }
  return (Object.keys(next) as (keyof ChatThread)[]).every((name) => next[name] === known[name]) ? known : next
}

/** The server's list without deleted accounts. Conversations that it lacks follow, as `left` returns them. */
export function mergeThreadList(
  threads: ChatThread[],
  rows: ListedConversation[],
  left: (thread: ChatThread) => ChatThread | null,
): ChatThread[] {
  const known = new Map(threads.map((thread) => [thread.id, thread]))
  const listed = rows.flatMap((row) => mergeThread(known.get(row.id), row) ?? [])
  const ids = new Set(rows.map(({ id }) => id))
  const next = [...listed, ...threads.flatMap((thread) => (ids.has(thread.id) ? [] : (left(thread) ?? [])))]
  return next.length === threads.length && next.every((thread) => known.get(thread.id) === thread) ? threads : next
}
