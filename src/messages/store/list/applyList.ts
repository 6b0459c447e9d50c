import { perUserMemory } from '#/core/storage/persistedStore'
import { orElse } from '#/lib/rethrowBug'
import { countUnfinished } from '#/messages/draftsStore'
import { type KnownThread, toThread } from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { choicesSince, queueThreadChange } from '../change/threadChanges'
import { type ConversationList, readListed } from '../chatApi'
import { deletedUpTo } from '../deletedThreads'
import { isFirstMessage } from '../firstMessages'
import { acceptPage } from '../receive/acceptMessages'
import { hasUnseen, serverId } from '../receive/merge'
import { dropRefused } from '../send/outbox'
import { hasUnsent } from '../send/outboxStore'
import { changeThread, changeThreads, isKeptLocally, keepThread, knownData, showThread, threadById, wasKept } from '../threads'
import { isListKnown } from './cacheWriter'
import { mergeThread, mergeThreadList } from './mergeList'
import { noteMatchesSeen, useSeenMatches } from './newMatches'

/** The conversations in the newest list. The phone's copies of all others may be outdated. */
const listed = perUserMemory(() => new Set<number>())
export const isListed = (id: number): boolean => listed().has(id)

/** Whether a conversation stays although the list lacks it, for example because it has just begun. */
const staysUnlisted = ({ id, messages }: KnownThread, requestedAt: number) =>
  isKeptLocally(id, requestedAt) || messages.some((message) => message.id.startsWith('them-'))

/** The rest of a conversation that another phone has deleted: only the unsent messages that the user has written here. */
function unsentRest(thread: KnownThread, requestedAt: number): KnownThread | null {
  const { id, last } = thread
  if (staysUnlisted(thread, requestedAt)) return thread
  if (!hasUnsent(id) && !countUnfinished(id)) return null
  const messages = thread.messages.filter((message) => !serverId(message))
  if (!last && messages.length === thread.messages.length) return thread
  // Somebody has written here, so the next message doesn't count as a first one.
  const connected = !isFirstMessage(showThread(thread))
  return { ...thread, messages, connected, last: undefined, older: null, unseen: 0, pinnedId: undefined }
}

/** Whether a message has arrived since the conversation was archived. Some servers leave it in the archive. */
const isArchivedTooLate = ({ id, last, unread }: ApiConversation) =>
  unread > 0 && !last?.mine && (last?.message_id ?? 0) > (threadById(id)?.archivedUpTo ?? Number.POSITIVE_INFINITY)

/** The server's rows, with what the user has chosen or deleted here, and the response may lack. */
function applyOwnChoices(rows: readonly ApiConversation[], requestedAt: number): ApiConversation[] {
  const chosen = choicesSince(requestedAt)
  const isDeleted = ({ id, last }: ApiConversation) => {
    const upTo = deletedUpTo(id)
    return upTo === undefined || last?.message_id == null ? chosen(id, 'deleted') : last.message_id <= upTo
  }
  return rows
    .filter((row) => !isDeleted(row))
    .map((row) => {
      const isArchived = chosen(row.id, 'archived') ?? row.archived
      const comesBack = isArchived && isArchivedTooLate(row)
      if (comesBack) queueThreadChange({ id: row.id, what: 'archived', on: false })
      return { ...row, muted: chosen(row.id, 'muted') ?? row.muted, archived: isArchived && !comesBack }
    })
}

/** Matches made before this phone first loaded the list aren't new, however far down the list they are. */
function noteOldMatches({ rows, reach }: ConversationList): void {
  const isFirst = !useSeenMatches.getState().ids
  if (!isFirst && (reach.length || isListKnown())) return
  const { threads } = knownData.getState()
  const isHere = (id: number) => threads.some((thread) => thread.id === id)
  const ids = rows.flatMap(({ id, last }) => (last?.message_id == null && (isFirst || !isHere(id)) ? id : []))
  const old = isFirst ? [...ids, ...threads.map(({ id }) => id)] : ids
  noteMatchesSeen(
    old.filter((id) => !wasKept(id)),
    true,
  )
}

/**
 * Takes out an open conversation whose other account has ended. It stays as it is until the user leaves it, and says so. In others, refused
 * messages are removed, because they can never arrive.
 */
function takeOutEnded(rows: readonly ApiConversation[], requestedAt: number): ApiConversation[] {
  return rows.filter((row) => {
    const { id } = row
    const isOpen = isKeptLocally(id, requestedAt)
    if (!(isOpen || hasUnsent(id)) || toThread(row, [])) return true
    if (isOpen) changeThread(id, (thread) => (thread.ended ? thread : { ...thread, ended: true }))
    else dropRefused(id)
    return !isOpen
  })
}

function isNewRow(row: ApiConversation): boolean {
  const { id, last, muted, archived, unread } = row
  const known = threadById(id)
  // A conversation with a deleted account is never shown.
  if (!known) return toThread(row, []) !== null
  // That the user has read it here is no news.
  const isSameCount = known.unseen === unread || (!unread && !hasUnseen(known))
  const isSame = known.muted === muted && known.archived === archived && isSameCount
  return !isSame || Number(known.last?.id ?? 0) !== (last?.message_id ?? 0)
}

/** Merges the server's list into the phone's. Returns whether something was new. */
export function applyList(list: ConversationList): boolean {
  const { requestedAt, rows, cap, complete, reach } = list
  const updates = applyOwnChoices(takeOutEnded(rows, requestedAt), requestedAt)
  const isNew = updates.some(isNewRow)
  noteOldMatches(list)
  changeThreads((threads) => mergeThreadList(threads, updates, (thread) => (complete ? unsentRest(thread, requestedAt) : thread)))
  if (cap) knownData.setState({ capServer: cap })
  if (reach.length) listed().clear()
  for (const { id } of rows) listed().add(id)
  void refreshMissing(list)
  return isNew
}

const saidAt = ({ last, messages }: KnownThread) => Math.max(last?.at ?? 0, messages.findLast(serverId)?.at ?? 0)
const MAX_MISSING = 20

/** Conversations that the list should contain but doesn't were archived or deleted on another phone. */
async function refreshMissing({ requestedAt, rows, reach }: ConversationList): Promise<void> {
  const named = new Set(rows.map(({ id }) => id))
  const isExpected = (thread: KnownThread) => reach.some(({ archived, since }) => archived === thread.archived && saidAt(thread) > since)
  const missing = knownData
    .getState()
    .threads.filter((thread) => !named.has(thread.id) && !staysUnlisted(thread, requestedAt) && isExpected(thread))
  for (const { id } of missing.slice(0, MAX_MISSING)) await refreshThread(id)
}

/** Updates one conversation, which may have changed on another phone. Returns false without a response. */
export async function refreshThread(id: number): Promise<boolean> {
  const requestedAt = performance.now()
  const row = await readListed(id).catch(orElse(undefined))
  if (row === undefined) return false
  listed().add(id)
  if (row && !takeOutEnded([row], requestedAt).length) return true
  const known = threadById(id)
  // If a conversation had messages and now has none, another phone has deleted it.
  const isDeleted = row?.last?.message_id == null && known && saidAt(known) > 0
  // Without a thread, the other user's account is gone.
  const [update] = row && !isDeleted && toThread(row, []) ? applyOwnChoices([row], requestedAt) : []
  if (update) changeThread(id, (thread) => mergeThread(thread, update) ?? thread)
  else changeThreads((threads) => threads.flatMap((thread) => (thread.id === id ? (unsentRest(thread, requestedAt) ?? []) : thread)))
  return true
}

/** Adds a conversation, unless it has arrived in another way meanwhile. */
export function addThread(thread: KnownThread, requestedAt: number): void {
  const { id } = thread
  listed().add(id)
  if (threadById(id)) return
  // A list that was requested before may lack it.
  keepThread(id)()
  const { messages, older } = acceptPage(id, { messages: thread.messages, older: thread.older, requestedAt })
  changeThreads((threads) => [{ ...thread, messages, older }, ...threads])
}
