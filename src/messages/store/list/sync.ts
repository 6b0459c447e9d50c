import { perUserMemory } from '#/core/storage/persistedStore'
import { isInBackground, onForeground } from '#/lib/foreground'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import type { KnownThread } from '#/messages/records'
import { showMessageChanges } from '../change/messageChanges'
import { type ConversationList, type ListPlace, listConversations, listMore } from '../chatApi'
import { chatUserId } from '../chatUserId'
import { deletedUpTo } from '../deletedThreads'
import { useMessages } from '../messagesStore'
import { isBehind, lastOf, newestIn, newestServerId, withReadUpTo } from '../receive/merge'
import { ensureThread, syncThread } from '../receive/readMessages'
import { retryOutbox } from '../send/outbox'
import { useOutbox } from '../send/outboxStore'
import { unsentMessagesRestored } from '../send/sendMessages'
import { changeThreads, keepThread, knownData, threadById } from '../threads'
import { applyList, isListed, refreshThread } from './applyList'
import { isListKnown, noteListRead, startCacheWriter } from './cacheWriter'
import { readChatCache } from './chatCache'
import { newestFirst } from './mergeList'
import { noteMatchesSeen, noteMatchOpened } from './newMatches'

let primed: { userId: number; done: Promise<void> } | null = null

/** Shows the conversations that the last run stored. */
export function primeFromCache(userId: number): Promise<void> {
  if (!(userId > 0)) return Promise.resolve()
  if (primed?.userId !== userId) primed = { userId, done: showCached(userId) }
  return primed.done
}

async function showCached(userId: number): Promise<void> {
  const [{ threads, listReadAt }] = await Promise.all([readChatCache(userId), unsentMessagesRestored()])
  if (primed?.userId !== userId || chatUserId() !== userId) return
  if (threads.length) {
    // The last run may have ended before it could store what the user has deleted.
    const byId = new Map(threads.flatMap((thread) => (isDeleted(thread) ? [] : [[thread.id, thread]])))
    // A notification may have opened a conversation before the others were read.
    const { threads: here } = knownData.getState()
    const merged = here.map((thread) => mergeCached(thread, byId.get(thread.id)))
    for (const { id } of here) byId.delete(id)
    knownData.setState({ threads: newestFirst([...merged, ...byId.values()]), inbox: 'ready' })
    showMessageChanges()
  }
  startCacheWriter(userId, threads, listReadAt)
}

const isDeleted = (thread: KnownThread) => thread.ended || (newestIn(thread) > 0 && newestIn(thread) <= (deletedUpTo(thread.id) ?? 0))

function mergeCached(thread: KnownThread, cached: KnownThread | undefined): KnownThread {
  if (!cached) return thread
  const { skin = cached.skin, pattern = cached.pattern, pinnedId = cached.pinnedId } = thread
  const { messages, older, wholeUpTo } = thread.messages.length ? thread : cached
  return withReadUpTo({ ...thread, skin, pattern, pinnedId, messages, older, wholeUpTo }, cached.readUpTo ?? -1)
}

const memory = perUserMemory(() => ({
  /** How many lists are being read. */
  reading: 0,
  /** When the last list arrived. */
  listedAt: Number.NEGATIVE_INFINITY,
}))

function whileReading<T>(read: () => Promise<T>): Promise<T> {
  const state = memory()
  state.reading++
  return read().finally(() => state.reading--)
}

/** Returns whether something was new. */
function showList(list: ConversationList): boolean {
  memory().listedAt = performance.now()
  const isNew = applyList(list)
  // An earlier list may have failed, whoever has asked for this one.
  knownData.setState({ hasList: true, inbox: 'ready' })
  return isNew
}

/** Loads the inbox, first from this phone, then from the server. Resolves to false if there was no response. */
export const hydrateThreads = async (userId: number): Promise<boolean> =>
  userId !== chatUserId() || userId <= 0 || whileReading(() => readInbox(userId))

async function readInbox(userId: number): Promise<boolean> {
  const answer = listConversations(true).catch(orElse(null))
  await primeFromCache(userId)
  const { setInbox } = useMessages.getState()
  const isEmpty = () => !useMessages.getState().threads.length
  if (isEmpty()) setInbox('loading')
  const list = await answer
  if (userId !== chatUserId()) return true
  if (!list) {
    // A conversation that a notification has opened doesn't mean that the others are known.
    if (useMessages.getState().inbox !== 'ready') setInbox('failed')
    return false
  }
  const isNew = showList(list)
  void sendUnsentMessages()
  prefetchChanged()
  if (isNew || !isListKnown()) void loadOtherPages(list)
  return true
}

/** Sends what waits, on an event. The conversations are loaded first, because only they tell whether the other user is blocked. */
export async function sendUnsentMessages(): Promise<void> {
  await Promise.all(useOutbox.getState().entries.map(({ threadId }) => ensureThread(threadId)))
  await retryOutbox()
}

/** Ends the loading state on a start that never loads the inbox. An earlier attempt to start may have failed. */
export function endInboxWait(inbox: 'ready' | 'failed'): void {
  const state = useMessages.getState()
  if (state.inbox !== 'ready') state.setInbox(inbox)
}

export const refreshThreads = (): Promise<boolean> => hydrateThreads(chatUserId())

/** Loads the other pages after the first one, so that users with many conversations see the newest ones early. */
async function loadOtherPages({ more }: ConversationList): Promise<void> {
  const isWhole = !isListKnown()
  // After a failure, the next start tries again.
  const isRead = await readOn(more).catch(orElse(false))
  if (isWhole && isRead) noteListRead()
}

/** Reads the following pages: all of them if the list isn't known, and otherwise for as long as they bring something new. */
async function readOn(places: readonly ListPlace[]): Promise<boolean> {
  for (const place of places) {
    const list = await listMore(place)
    if (showList(list) || !isListKnown()) await readOn(list.more)
  }
  return true
}

const MAX_PREFETCHED = 6
let prefetchTimer: ReturnType<typeof setTimeout> | undefined

/** Loads the conversations with new messages, so that they open at once. */
function prefetchChanged(delay = 1200): void {
  clearTimeout(prefetchTimer)
  prefetchTimer = setTimeout(() => {
    const waiting = useMessages
      .getState()
      .threads.filter((thread) => !thread.blocked && isBehind(thread))
      .sort((a, b) => b.last!.at - a.last!.at)
      .slice(0, MAX_PREFETCHED)
    const loadNext = async (): Promise<void> => {
      const thread = waiting.shift()
      if (!thread) return
      await syncThread(thread.id)
      await loadNext()
    }
    void loadNext()
    void loadNext()
  }, delay)
}

/** After this time, people may have changed their name or photo, or deleted their account. */
const STALE_MS = MINUTE
const isListStale = () => memory().listedAt > 0 && performance.now() - memory().listedAt > STALE_MS
/** For screens that show the conversations: reloads them, unless that happened recently. */
export const renewThreads = (): void => {
  if (isListStale()) catchUp()
}

let openId: number | null = null
/** Keeps the conversation on the screen up to date. Returns a function that ends this. */
export function keepThreadFresh(id: number): () => void {
  openId = id
  const release = keepThread(id)
  noteMatchesSeen([id])
  const thread = threadById(id)
  if (thread && !lastOf(thread, true)) noteMatchOpened(id)
  const refreshOpenThread = () => void (memory().listedAt > 0 && refreshThread(id))
  // A conversation far down the list may have been muted on another phone.
  if (!isListed(id) || isListStale()) refreshOpenThread()
  const timer = setInterval(() => document.hidden || refreshOpenThread(), STALE_MS)
  return () => {
    clearInterval(timer)
    release()
    if (openId === id) openId = null
    if (threadById(id)?.ended) changeThreads((threads) => threads.filter((thread) => thread.id !== id))
  }
}

const LIST_PAUSE_MS = 4000
let catchUpTimer: ReturnType<typeof setTimeout> | undefined

/** Updates what is shown, after the phone may have missed something. */
export function catchUp(delay = 250): void {
  if (chatUserId() < 0) return
  clearTimeout(catchUpTimer)
  catchUpTimer = setTimeout(refreshShown, delay)
}

async function refreshShown(): Promise<void> {
  if (isInBackground()) {
    const stop = onForeground(() => {
      stop()
      catchUp()
    })
    return
  }
  const { reading, listedAt } = memory()
  const open = openId === null ? null : syncThread(openId)
  // A list that is being loaded, or has just arrived, may be older than what was missed.
  const pause = reading ? LIST_PAUSE_MS : listedAt + LIST_PAUSE_MS - performance.now()
  if (pause > 0) return catchUp(pause)
  if (listedAt < 0) return void refreshThreads()
  await whileReading(async () => {
    // A new message may be in an archived conversation.
    const hasArchive = useMessages.getState().threads.some(({ archived }) => archived)
    const list = await listConversations(hasArchive).catch(() => null)
    const isNew = list && showList({ ...list, complete: false })
    // While the list isn't known, `loadOtherPages` reads them all.
    if (isNew && isListKnown()) void readOn(list.more).catch(rethrowBug)
    await open
    prefetchChanged(300)
  })
}

/** Loads the new messages of a conversation, if there are any. Checking for them is cheap. */
export async function fetchNewMessages(id: number): Promise<void> {
  const isRefreshed = await refreshThread(id)
  const { last, messages = [] } = threadById(id) ?? {}
  if (!isRefreshed || Number(last?.id ?? 0) > newestServerId(messages)) await syncThread(id)
}
