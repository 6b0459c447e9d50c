import { elapsedSince } from '#/core/clock/serverClock'
import { isRefusal } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { perUserMemory } from '#/core/storage/persistedStore'
import { isInBackground, onForeground } from '#/lib/foreground'
import { DAY, MINUTE } from '#/lib/time'
import { countUnfinished } from '#/messages/draftsStore'
import { type ChatMessage, type ChatThread, toThread } from '#/messages/records'
import type { ApiConversation } from '#/messages/wire'
import { useBlockedPeople } from '#/safety/blocks/blockedPeople'
import { listMark, noteListLeft, startCacheWriter } from './cacheWriter'
import { isChangedSince, withChanges } from './changes'
import {
  type ConversationList,
  fetchConversation,
  fetchMessagesPage,
  type ListPlace,
  listConversations,
  listMore,
  readListed,
} from './chatApi'
import { readChatCache } from './chatCache'
import { chatUserId } from './chatUserId'
import { currentConnection, isReadSince, isWhole, noteWhole } from './continuity'
import { isFirstMessage } from './firstMessages'
import { loadQuoted } from './loadQuoted'
import {
  countDeleted,
  type ListedConversation,
  lastOf,
  mergePage,
  mergeThread,
  mergeThreadList,
  newestIn,
  newestServerId,
  oldestServerId,
  prependOlder,
  renewOlder,
  serverId,
  skippedIn,
} from './merge'
import { useMessages } from './messagesStore'
import { noteMatchesSeen, noteMatchOpened, useSeenMatches } from './newMatches'
import {
  arrive,
  dropRefused,
  isWithdrawn,
  noteSought,
  provideOutboxCallbacks,
  retryEntries,
  unsentMessagesRestored,
  unsureMessages,
} from './outbox'
import { hasUnsent, useOutbox } from './outboxStore'
import { withReactions } from './reactions'
import { choicesSince, deletedUpTo, provideDeletionCallback, readHere } from './threadChanges'

const threadOf = (id: number) => useMessages.getState().threads.find((thread) => thread.id === id)
const setThreads = (to: (threads: ChatThread[]) => ChatThread[]) =>
  useMessages.setState((state) => {
    const threads = to(state.threads)
    return threads === state.threads ? state : { threads }
  })
const setThread = (id: number, to: (thread: ChatThread) => ChatThread) =>
  setThreads((threads) => {
    const before = threads.find((thread) => thread.id === id)
    const after = before && to(before)
    return after === before ? threads : threads.map((thread) => (thread === before ? after! : thread))
  })

/** Withdrawn messages may have arrived anyway. Looks for them among the newest messages and deletes them. */
const seekTakenBack = dedupe(async () => {
  const unsure = unsureMessages()
  await Promise.all(
    [...new Set(unsure.map(({ threadId }) => threadId))].map(async (threadId) => {
      try {
        const { messages } = await fetchMessagesPage(threadId, chatUserId(), null, { limit: 100 })
        for (const message of messages) isWithdrawn(threadId, message)
        noteSought(unsure.filter((one) => one.threadId === threadId))
      } catch {
        // the next call tries again
      }
    }),
  )
})
provideOutboxCallbacks({ unsure: () => void seekTakenBack.afresh(), look: (id) => newestPage.afresh(id, currentConnection()) })

/** Sends all unsent messages, and looks for withdrawn ones that have arrived. */
export async function retryOutbox(): Promise<void> {
  void seekTakenBack()
  // Another phone may have blocked somebody for whom a message waits.
  if (useOutbox.getState().entries.length) await useBlockedPeople.getState().load(true)
  retryEntries()
}

let primed: { userId: number; done: Promise<void> } | null = null

/** Shows the conversations that the last run stored. */
export function primeFromCache(userId: number): Promise<void> {
  if (!(userId > 0)) return Promise.resolve()
  if (primed?.userId !== userId) primed = { userId, done: prime(userId) }
  return primed.done
}

async function prime(userId: number): Promise<void> {
  const [cached] = await Promise.all([readChatCache(userId), unsentMessagesRestored()])
  if (primed?.userId !== userId || chatUserId() !== userId) return
  const { threads, list } = cached
  if (threads.length) {
    const byId = new Map(threads.map((thread) => [thread.id, thread]))
    // A notification may have opened a conversation before the others were read.
    const { threads: here } = useMessages.getState()
    const merged = here.map((thread) => withCached(thread, byId.get(thread.id)))
    for (const { id } of here) byId.delete(id)
    useMessages.setState({ threads: [...merged, ...byId.values()], inbox: 'ready' })
  }
  startCacheWriter(userId, threads, list)
}

function withCached(thread: ChatThread, cached: ChatThread | undefined): ChatThread {
  if (!cached) return thread
  const { skin = cached.skin, pattern = cached.pattern, pinnedId = cached.pinnedId, skipped = cached.skipped } = thread
  const { messages, older, wholeUpTo } = thread.messages.length ? thread : cached
  return { ...thread, skin, pattern, pinnedId, skipped, messages, older, wholeUpTo }
}

const memory = perUserMemory(() => ({
  hydrating: 0,
  catchingUp: false,
  /** When the last list arrived. */
  listedAt: Number.NEGATIVE_INFINITY,
  /** When a conversation was added that the list may not contain yet. */
  addedAt: new Map<number, number>(),
  /** The conversations in the newest list. The phone's copies of all others may be outdated. */
  listed: new Set<number>(),
}))

const isOnlyHere = ({ id }: ChatMessage) => id.startsWith('them-')

/** Whether a conversation stays although the list lacks it, for example because it has just begun. */
const staysHere = (id: number, requestedAt: number) =>
  id === watched || (memory().addedAt.get(id) ?? 0) > requestedAt || threadOf(id)?.messages.some(isOnlyHere) === true

/** The rest of a conversation that another phone has deleted: only the unsent messages that the user has written here. */
function leftOf(thread: ChatThread, requestedAt: number): ChatThread | null {
  const { id, last } = thread
  if (staysHere(id, requestedAt)) return thread
  if (!hasUnsent(id) && !countUnfinished(id)) return null
  const messages = thread.messages.filter((message) => !serverId(message))
  if (!last && messages.length === thread.messages.length) return thread
  // Somebody has written here, so the next message doesn't count as a first one.
  const connected = !isFirstMessage(thread)
  return { ...thread, messages, connected, last: undefined, older: null, unread: 0, skipped: undefined, pinnedId: undefined }
}

/** Messages that arrived while the deletion was being sent were deleted with the rest. Those that this phone has received stay here. */
provideDeletionCallback(async (id) => {
  if (!threadOf(id)) return
  const { addedAt } = memory()
  // No list may remove the conversation until it is known which messages are left.
  addedAt.set(id, Number.POSITIVE_INFINITY)
  const page = await fetchMessagesPage(id, chatUserId(), null).catch(() => null)
  addedAt.set(id, performance.now())
  const left = new Set(page?.messages.map((message) => message.id))
  const keep = (message: ChatMessage) => (serverId(message) && !left.has(message.id) ? { ...message, id: `them-${message.id}` } : message)
  if (page) setThread(id, (thread) => ({ ...thread, messages: thread.messages.map(keep) }))
})

/** The server's rows, with what the user has chosen, deleted or read here since the request. */
function withChoices(rows: readonly ApiConversation[], requestedAt: number): ListedConversation[] {
  const chosen = choicesSince(requestedAt)
  return rows.flatMap((row) => {
    const { id, last, muted, archived } = row
    const upTo = deletedUpTo(id)
    if (upTo === undefined || last?.message_id == null ? chosen(id, 'deleted') : last.message_id <= upTo) return []
    const isRead = readHere(id) >= (last?.message_id ?? Number.POSITIVE_INFINITY)
    const known = threadOf(id)
    // Another phone has archived the conversation again, after a message that this phone didn't know.
    const isElsewhere =
      archived && (last?.message_id ?? 0) > newestIn(known) && choicesSince(memory().listedAt)(id, 'archived') === undefined
    const skipped = isRead ? undefined : skippedIn(isElsewhere ? undefined : known, row)
    const unread = row.unread - (skipped?.count ?? 0)
    const hasNewest = known && newestServerId(known.messages) >= (last?.message_id ?? 0)
    return {
      ...row,
      skipped,
      unread: isRead ? 0 : hasNewest ? countDeleted(countLeft({ ...known, unread }), () => true).unread : unread,
      muted: chosen(id, 'muted') ?? muted,
      archived: chosen(id, 'archived') ?? archived,
    }
  })
}

/**
 * For matches without messages: a time after which each was made. The newest come first, and archived conversations have their own list.
 */
function meetings(rows: readonly ApiConversation[]): Map<number, number> {
  const found = new Map<number, number>()
  let below: ApiConversation | undefined
  for (const row of rows.toReversed()) {
    if (row.last?.message_id != null) below = row
    else if (below?.last?.at && below.archived === row.archived) found.set(row.id, below.last.at)
  }
  return found
}

function noteMeetings(threads: ChatThread[], rows: readonly ApiConversation[]): ChatThread[] {
  const found = meetings(rows)
  const isNews = ({ id, metAfter }: ChatThread) => metAfter === undefined && found.has(id)
  return threads.some(isNews) ? threads.map((one) => (isNews(one) ? { ...one, metAfter: found.get(one.id) } : one)) : threads
}

/** Matches made before this phone first loaded the list aren't new, however far down the list they are. */
function noteOldMatches({ rows, reach }: ConversationList, known: ReadonlyMap<number, ChatThread>): void {
  const isFirst = !useSeenMatches.getState().ids
  if (!isFirst && (reach.length || isListKnown())) return
  const ids = rows.flatMap(({ id, last }) => (last?.message_id == null && (isFirst || !known.has(id)) ? id : []))
  const old = isFirst ? [...ids, ...known.keys()] : ids
  noteMatchesSeen(
    old.filter((id) => !memory().addedAt.has(id)),
    true,
  )
}

/** Removes refused messages to deleted accounts, because they can never arrive. */
function dropForDeleted(rows: readonly ApiConversation[]): void {
  for (const row of rows) if (hasUnsent(row.id) && !toThread(row, [])) dropRefused(row.id)
}

/** Merges the server's list into the phone's. Returns whether something was new. */
function takeList(list: ConversationList, requestedAt: number): boolean {
  const { rows, cap, complete, reach } = list
  dropForDeleted(rows)
  const updates = withChoices(rows, requestedAt)
  const known = new Map(useMessages.getState().threads.map((thread) => [thread.id, thread]))
  const isNew = updates.some(({ id, last, muted, archived, unread }) => {
    const thread = known.get(id)
    const isSame = thread?.muted === muted && thread.archived === archived && thread.unread === unread
    return !isSame || Number(thread.last?.id ?? 0) !== (last?.message_id ?? 0)
  })
  noteOldMatches(list, known)
  setThreads((threads) =>
    noteMeetings(
      mergeThreadList(threads, updates, (thread) => (complete ? leftOf(thread, requestedAt) : thread)),
      rows,
    ),
  )
  if (cap) useMessages.setState({ capServer: cap })
  const state = memory()
  state.listed = new Set([...(reach.length ? [] : state.listed), ...rows.map(({ id }) => id)])
  state.listedAt = performance.now()
  void askForMissing(rows, reach, requestedAt)
  return isNew
}

const saidAt = ({ last, messages }: ChatThread) => Math.max(last?.at ?? 0, messages.findLast(serverId)?.at ?? 0)
const MAX_MISSING = 20

/** Conversations that the list should contain but doesn't were archived or deleted on another phone. */
async function askForMissing(rows: readonly ApiConversation[], reach: ConversationList['reach'], requestedAt: number): Promise<void> {
  const named = new Set(rows.map(({ id }) => id))
  const isExpected = (thread: ChatThread) =>
    reach.some(({ archived, since }) => archived === thread.archived && (saidAt(thread) || (thread.metAfter ?? 0)) > since)
  const missing = useMessages
    .getState()
    .threads.filter((thread) => !named.has(thread.id) && !staysHere(thread.id, requestedAt) && isExpected(thread))
  for (const { id } of missing.slice(0, MAX_MISSING)) await readAlone(id, true)
}

/**
 * Updates one conversation, which may have changed on another phone. `isMissing`: the list should contain it but doesn't. Returns false
 * without a response.
 */
async function readAlone(id: number, isMissing = false): Promise<boolean> {
  const requestedAt = performance.now()
  try {
    const row = await readListed(id)
    memory().listed.add(id)
    if (row) dropForDeleted([row])
    // If a conversation had messages and now has none, another phone has deleted it. A match never had any, so only its absence from the
    // list shows that.
    const known = threadOf(id)
    const isGone = !!known && (saidAt(known) > 0 || (isMissing && row?.archived === known.archived))
    const isDeleted = row?.last?.message_id == null && isGone
    // Without a thread, the other user's account is gone.
    const [update] = row && !isDeleted && toThread(row, []) ? withChoices([row], requestedAt) : []
    const left = known && leftOf(known, requestedAt)
    if (update) setThread(id, (thread) => mergeThread(thread, update) ?? thread)
    else if (left) setThread(id, () => left)
    else setThreads((threads) => threads.filter((thread) => thread.id !== id))
    return true
  } catch {
    return false
  }
}

/** Loads the inbox, first from this phone, then from the server. Never fails. */
export async function hydrateThreads(userId: number): Promise<void> {
  if (userId !== chatUserId() || userId < 0) return
  const requestedAt = performance.now()
  const state = memory()
  state.hydrating++
  const list = listConversations(true).then(
    (value) => ({ value }),
    (error: unknown) => ({ error }),
  )
  try {
    await primeFromCache(userId)
    const { setInbox } = useMessages.getState()
    if (!useMessages.getState().threads.length) setInbox('loading')
    const answer = await list
    if (userId !== chatUserId()) return
    if ('value' in answer) {
      const isNew = takeList(answer.value, requestedAt)
      setInbox('ready')
      restoreOutbox()
      prefetchChanged()
      if (isNew || !isListKnown()) void loadRest(answer.value)
    } else {
      console.warn('[inbox] hydrate failed —', answer.error)
      setInbox(useMessages.getState().threads.length ? 'ready' : 'failed')
    }
  } finally {
    state.hydrating--
  }
}

/** Ends the loading state on a start that never loads the inbox. An earlier attempt to start may have failed. */
export function endInboxWait(inbox: 'ready' | 'failed'): void {
  const state = useMessages.getState()
  if (state.inbox !== 'ready' && !state.threads.length) state.setInbox(inbox)
}

/** After this time the whole list is read again, which finds changes without a message, such as muting on another phone. */
const LIST_KNOWN_MS = 7 * DAY
/** Whether the list was recently read to its end. If so, all pages after an unchanged one are unchanged, too. */
const isListKnown = () => elapsedSince(listMark()?.readAt ?? 0) < LIST_KNOWN_MS

/** Loads the other pages after the first one, so that users with many conversations see the newest ones early. */
async function loadRest({ more }: ConversationList): Promise<void> {
  const isKnown = isListKnown()
  const left = listMark()?.left
  try {
    if (isKnown || left) await readNews(more)
    if (!isKnown) await readToEnd(left ?? more)
  } catch (error) {
    // The server refuses the stored position, so reading starts over. After any other error, the next start continues from there.
    if (isRefusal(error)) noteListLeft(null)
  }
}

/** Reads the following pages for as long as they bring something new. */
async function readNews(places: readonly ListPlace[]): Promise<void> {
  for (const place of places) {
    const requestedAt = performance.now()
    const list = await listMore(place)
    if (takeList(list, requestedAt)) await readNews(list.more)
  }
}

/** Stores its progress, because a long list takes longer than many sessions. */
async function readToEnd(places: readonly ListPlace[]): Promise<void> {
  let left = [...places]
  noteListLeft(left)
  while (left.length) {
    const [next, ...others] = left
    const requestedAt = performance.now()
    const list = await listMore(next!)
    takeList(list, requestedAt)
    left = [...list.more, ...others]
    noteListLeft(left)
  }
}

/** Loads the conversations of unsent messages that the list lacks, and sends the messages. */
function restoreOutbox(): void {
  for (const { threadId } of useOutbox.getState().entries) void ensureThread(threadId)
  retryOutbox()
}

export const refreshThreads = async (): Promise<void> => hydrateThreads(chatUserId())

/** A request from before a disconnect may miss later messages, so requests are shared only within one connection. */
const newestPage = dedupe((id: number, _connection: number) => loadNewest(id))
/** Loads the newest messages of a conversation. Returns false if that fails. */
export const syncThread = (id: number): Promise<boolean> => newestPage(id, currentConnection())

async function loadNewest(id: number): Promise<boolean> {
  const thread = threadOf(id)
  if (!thread || chatUserId() < 0) return false
  const [requestedAt, connection, newestAsked] = [performance.now(), currentConnection(), newestServerId(thread.messages)]
  const isFirst = !isReadSince(id)
  try {
    const page = await fetchMessagesPage(id, chatUserId(), thread.theirReadUpTo ?? null)
    arrive(page.messages)
    noteWhole(id, connection)
    const isAhead = (one: string) => isChangedSince(one, requestedAt)
    setThread(id, (now) => {
      const known = new Set(now.messages.flatMap((message) => (message.deleted ? message.id : [])))
      const merged = mergePage(now, withOwnWill(id, page), { newestAsked, isWhole: isWhole(id), isAhead })
      return countDeleted(countLeft(merged), (message) => !known.has(message.id))
    })
    // If that fails, the next call tries again.
    if (isFirst) void rereadOlder(id, oldestServerId(page.messages)).catch(() => noteWhole(id, -1))
    return true
  } catch (error) {
    console.warn('[chat] page did not load —', id, error)
    return false
  }
}

/**
 * Rereads the messages on this phone that are older than the newest page, and quoted ones that aren't loaded. Some may have been edited or
 * deleted while the phone was disconnected.
 */
async function rereadOlder(id: number, newest: number): Promise<void> {
  const messages = () => threadOf(id)?.messages ?? []
  for (let before = newest; oldestServerId(messages()) && oldestServerId(messages()) < before; ) {
    const requestedAt = performance.now()
    const page = withOwnWill(id, await fetchMessagesPage(id, chatUserId(), threadOf(id)?.theirReadUpTo ?? null, { limit: 100, before }))
    const upTo = before
    setThread(id, (thread) => renewOlder(thread, page, upTo, (one) => isChangedSince(one, requestedAt)))
    before = page.older === null ? 0 : oldestServerId(page.messages)
  }
  const here = new Set(messages().map((message) => message.id))
  const quoted = new Set(
    messages().flatMap(({ replyTo, replyToId }) => (replyTo?.text && replyToId && !here.has(replyToId) ? replyToId : [])),
  )
  for (const one of quoted) await loadQuoted(id, one)
}

/** A page from the server without deleted and withdrawn messages, and with the user's pending changes. */
function withOwnWill<Page extends Pick<ChatThread, 'messages' | 'older'>>(id: number, page: Page): Page {
  const deleted = deletedUpTo(id) ?? -1
  const left = page.messages.filter((message) => serverId(message) > deleted)
  const messages = withReactions(withChanges(left.filter((message) => !isWithdrawn(id, message))))
  return { ...page, messages, older: left.length < page.messages.length ? null : page.older }
}

/** A server that still has messages deleted here also counts them as unread. */
function countLeft(thread: ChatThread): ChatThread {
  if (deletedUpTo(thread.id) === undefined || thread.older !== null) return thread
  const left = thread.messages.filter(({ mine, kind }) => !mine && kind !== 'system').length
  return thread.unread > left ? { ...thread, unread: left } : thread
}

const goingBack = new Set<number>()

/**
 * Loads the messages before the oldest one here. Returns whether there were any. `beforeShown` runs once they have arrived, just before
 * they are shown.
 */
export async function loadOlder(id: number, beforeShown = () => {}): Promise<boolean> {
  const thread = threadOf(id)
  const oldest = thread ? oldestServerId(thread.messages) : 0
  if (!thread || chatUserId() < 0 || goingBack.has(id) || thread.older === null || !oldest) return false
  goingBack.add(id)
  try {
    const page = await fetchMessagesPage(id, chatUserId(), thread.theirReadUpTo ?? null, { cursor: thread.older, before: oldest })
    // Meanwhile a newer page may have replaced the messages that these would join.
    if (oldestServerId(threadOf(id)?.messages ?? []) !== oldest) return false
    beforeShown()
    setThread(id, (now) => prependOlder(now, withOwnWill(id, page)))
    return oldestServerId(threadOf(id)?.messages ?? []) < oldest
  } catch (error) {
    console.warn('[chat] older page did not load —', id, error)
    return false
  } finally {
    goingBack.delete(id)
  }
}

const MAX_PREFETCHED = 6
let prefetchTimer: ReturnType<typeof setTimeout> | undefined

/** Loads the conversations with new messages, so that they open at once. */
function prefetchChanged(delay = 1200): void {
  clearTimeout(prefetchTimer)
  prefetchTimer = setTimeout(() => {
    const isBehind = ({ blocked, last, wholeUpTo, messages }: ChatThread) =>
      !blocked && Number(last?.id ?? 0) > (wholeUpTo ?? newestServerId(messages))
    const waiting = useMessages
      .getState()
      .threads.filter(isBehind)
      .sort((a, b) => b.last!.at - a.last!.at)
      .slice(0, MAX_PREFETCHED)
    const next = async (): Promise<void> => {
      const thread = waiting.shift()
      if (!thread) return
      await syncThread(thread.id)
      await next()
    }
    void next()
    void next()
  }, delay)
}

/** After this time, people may have changed their name or photo, or deleted their account. */
const STALE_MS = MINUTE
const isListStale = () => memory().listedAt > 0 && performance.now() - memory().listedAt > STALE_MS
/** For screens that show the conversations: reloads them, unless that happened recently. */
export const renewThreads = (): void => {
  if (isListStale()) catchUp()
}

let watched: number | null = null
/** Notes which conversation is on screen. Returns a function that ends this. */
export function keepFresh(id: number): () => void {
  watched = id
  noteMatchesSeen([id])
  const thread = threadOf(id)
  if (thread && !lastOf(thread, true)) noteMatchOpened(id)
  const renew = () => void (memory().listedAt > 0 && readAlone(id))
  // A conversation far down the list may have been muted on another phone.
  if (!memory().listed.has(id) || isListStale()) renew()
  const timer = setInterval(() => document.hidden || renew(), STALE_MS)
  return () => {
    clearInterval(timer)
    if (watched === id) watched = null
  }
}

const LIST_PAUSE_MS = 4000
let catchUpTimer: ReturnType<typeof setTimeout> | undefined

/** Updates what is shown, after the phone may have missed something. */
export function catchUp(delay = 250): void {
  if (chatUserId() < 0) return
  clearTimeout(catchUpTimer)
  catchUpTimer = setTimeout(readAgain, delay)
}

async function readAgain(): Promise<void> {
  if (isInBackground()) {
    const stop = onForeground(() => {
      stop()
      catchUp()
    })
    return
  }
  const state = memory()
  const open = watched === null ? null : syncThread(watched)
  // A list that is being loaded, or has just arrived, may be older than what was missed.
  const pause = state.hydrating || state.catchingUp ? LIST_PAUSE_MS : state.listedAt + LIST_PAUSE_MS - performance.now()
  if (pause > 0) return catchUp(pause)
  if (state.listedAt < 0) return hydrateThreads(chatUserId())
  state.catchingUp = true
  try {
    const requestedAt = performance.now()
    const list = await listConversations(false).catch(() => null)
    // Conversations that it lacks may be archived, so none is dropped.
    if (list) takeList({ ...list, complete: false }, requestedAt)
    await open
    prefetchChanged(300)
  } finally {
    state.catchingUp = false
  }
}

/** Loads the new messages of a conversation, if there are any. Checking for them is cheap. */
export async function fetchNewMessages(id: number): Promise<void> {
  const isTold = await readAlone(id)
  const { last, messages = [] } = threadOf(id) ?? {}
  if (!isTold || Number(last?.id ?? 0) > newestServerId(messages)) await syncThread(id)
}

const fetched = dedupe(fetchThread)
/** Looks for a conversation on the phone and on the server. False: it doesn't exist. Throws if there is no response. */
export const findThread = async (id: number): Promise<boolean> => !!threadOf(id) || fetched(id)
/** Makes sure that a conversation is loaded. Returns false if that isn't possible. */
export const ensureThread = (id: number): Promise<boolean> => findThread(id).catch(() => false)

async function fetchThread(id: number): Promise<boolean> {
  if (chatUserId() < 0) return false
  const connection = currentConnection()
  const thread = await fetchConversation(id, chatUserId())
  if (!thread) return false
  noteWhole(id, connection)
  addThread(thread)
  return true
}

/** Adds a conversation, unless it has arrived in another way meanwhile. */
export function addThread(thread: ChatThread): void {
  memory().addedAt.set(thread.id, performance.now())
  memory().listed.add(thread.id)
  arrive(thread.messages)
  setThreads((threads) => (threads.some(({ id }) => id === thread.id) ? threads : [...threads, countLeft(withOwnWill(thread.id, thread))]))
}
