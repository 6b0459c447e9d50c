import type { ChatThread } from '#/messages/records'
import { startCacheWriter } from './cacheWriter'
import { type ConversationList, fetchConversation, fetchMessagesPage, listConversations, listMore } from './chatApi'
import { readChatCache } from './chatCache'
import { chatUser } from './chatUser'
import { currentConnection, isWhole, noteWhole } from './continuity'
import { mergePage, mergeThreadList, newestServerId, oldestServerId, prependOlder } from './merge'
import { useMessages } from './messagesStore'
import { hasUnsent, isWithdrawn, restoreFiles, retryEntries, settle, useOutbox } from './outbox'
import { readHere, retryReadMarks } from './readMarks'
import { isClearedSince } from './threadActions'
import { isChangedSince } from './turns'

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

/** Sends what waits: read marks first, then messages. */
export function retryOutbox(): void {
  retryReadMarks()
  retryEntries()
}

let primed: { userId: number; done: Promise<void> } | null = null

/** Shows the conversations as they were when the app was last open. */
export function primeFromCache(userId: number): Promise<void> {
  if (!(userId > 0)) return Promise.resolve()
  if (primed?.userId !== userId) primed = { userId, done: prime(userId) }
  return primed.done
}

async function prime(userId: number): Promise<void> {
  const [cached] = await Promise.all([readChatCache(userId), restoreFiles()])
  if (primed?.userId !== userId || chatUser() !== userId) return
  if (cached.length) {
    const byId = new Map(cached.map((thread) => [thread.id, thread]))
    if (useMessages.getState().threads.length) setThreads((threads) => threads.map((thread) => withCached(thread, byId.get(thread.id))))
    else useMessages.setState({ threads: cached, inbox: 'ready' })
  }
  startCacheWriter(userId, cached)
}

function withCached(thread: ChatThread, cached: ChatThread | undefined): ChatThread {
  if (!cached) return thread
  const { skin = cached.skin, pattern = cached.pattern, pinnedId = cached.pinnedId } = thread
  const { messages, older, wholeUpTo } = thread.messages.length ? thread : cached
  return { ...thread, skin, pattern, pinnedId, messages, older, wholeUpTo }
}

let hydrating = 0
/** The last list: whose it was, and when it came. */
let listed = { userId: -1, at: 0 }

/** Lays the server's list over the phone's. What was deleted or read here meanwhile stays so. */
function takeList({ rows, cap, complete }: ConversationList, askedAt: number): void {
  const news = rows.flatMap((row) => {
    if (isClearedSince(row.id, askedAt)) return []
    return readHere(row.id) >= (row.last?.message_id ?? Number.POSITIVE_INFINITY) ? { ...row, unread: 0 } : row
  })
  // One that has just begun has no place in the list yet.
  const stays = (id: number) => !complete || hasUnsent(id) || id === watched || (addedAt.get(id) ?? 0) > askedAt
  setThreads((threads) => mergeThreadList(threads, news, ({ id }) => stays(id)))
  if (cap) useMessages.setState({ capServer: cap })
  listed = { userId: chatUser(), at: performance.now() }
}

/** Loads the inbox: from this phone at once, then from the server. Never fails. */
export async function hydrateThreads(userId: number): Promise<void> {
  if (userId !== chatUser()) return
  const askedAt = performance.now()
  hydrating++
  const list = listConversations(true).then(
    (value) => ({ value }),
    (error: unknown) => ({ error }),
  )
  try {
    await primeFromCache(userId)
    const { setInbox } = useMessages.getState()
    if (!useMessages.getState().threads.length) setInbox('loading')
    const answer = await list
    if (userId !== chatUser()) return
    if ('value' in answer) {
      takeList(answer.value, askedAt)
      setInbox('ready')
      restoreOutbox()
      prefetchChanged()
      void loadRest(answer.value.more, userId)
    } else {
      console.warn('[inbox] hydrate failed —', answer.error)
      setInbox(useMessages.getState().threads.length ? 'ready' : 'failed')
    }
  } finally {
    hydrating--
  }
}

/** For a start that never comes to the inbox: it doesn't wait for ever. */
export function endInboxWait(inbox: 'ready' | 'failed'): void {
  const state = useMessages.getState()
  if (state.inbox === 'loading' && !state.threads.length) state.setInbox(inbox)
}

/** Who has many conversations sees the newest first. */
async function loadRest(more: string | null, userId: number): Promise<void> {
  for (let cursor = more; cursor && userId === chatUser(); ) {
    const askedAt = performance.now()
    const list = await listMore(cursor).catch(() => null)
    if (!list || userId !== chatUser()) return
    takeList(list, askedAt)
    cursor = list.more
  }
}

/** Fetches the conversations of unsent messages that the list doesn't name, and sends what waits. */
function restoreOutbox(): void {
  for (const { threadId } of useOutbox.getState().entries) void ensureThread(threadId)
  retryOutbox()
}

export const refreshThreads = async (): Promise<void> => hydrateThreads(chatUser())

/** The newest pages on their way, and on which connection each was asked for. */
const pages = new Map<number, { on: number; done: Promise<boolean> }>()

/** Loads the newest messages of a conversation. False: they can't be had. */
export function syncThread(id: number): Promise<boolean> {
  const running = pages.get(id)
  // What was asked for before the connection broke doesn't tell what was missed.
  if (running?.on === currentConnection()) return running.done
  const page = { on: currentConnection(), done: loadNewest(id) }
  pages.set(id, page)
  return page.done.finally(() => pages.get(id) === page && pages.delete(id))
}

async function loadNewest(id: number): Promise<boolean> {
  const userId = chatUser()
  const thread = threadOf(id)
  if (!thread || userId < 0) return false
  const [askedAt, connection, newestAsked] = [performance.now(), currentConnection(), newestServerId(thread.messages)]
  try {
    const page = await fetchMessagesPage(id, userId, thread.theirReadUpTo ?? null)
    if (userId !== chatUser()) return false
    const messages = page.messages.filter((message) => !isWithdrawn(id, message))
    settle(...messages.flatMap(({ clientId }) => clientId ?? []))
    noteWhole(id, connection)
    const context = { newestAsked, isWhole: isWhole(id), isAhead: (one: string) => isChangedSince(one, askedAt) }
    setThread(id, (now) => mergePage(now, { ...page, messages }, context))
    return true
  } catch (error) {
    console.warn('[chat] page did not load —', id, error)
    return false
  }
}

const goingBack = new Set<number>()

/** Loads the messages before the oldest that is here. True: there were some. `beforeShown` runs when they have come, and don't show yet. */
export async function loadOlder(id: number, beforeShown = () => {}): Promise<boolean> {
  const userId = chatUser()
  const thread = threadOf(id)
  const oldest = thread ? oldestServerId(thread.messages) : 0
  if (!thread || userId < 0 || goingBack.has(id) || thread.older === null || !oldest) return false
  goingBack.add(id)
  try {
    const page = await fetchMessagesPage(id, userId, thread.theirReadUpTo ?? null, { cursor: thread.older, before: oldest })
    // A newer page may have taken the place of what these would join.
    if (userId !== chatUser() || oldestServerId(threadOf(id)?.messages ?? []) !== oldest) return false
    beforeShown()
    setThread(id, (now) => prependOlder(now, page))
    return oldestServerId(threadOf(id)?.messages ?? []) < oldest
  } catch (error) {
    console.warn('[chat] older page did not load —', id, error)
    return false
  } finally {
    goingBack.delete(id)
  }
}

const MOST_PREFETCHED = 6
let prefetchTimer: ReturnType<typeof setTimeout> | undefined

/** Loads the conversations in which something new was said, so that they open at once. */
function prefetchChanged(delay = 1200): void {
  clearTimeout(prefetchTimer)
  prefetchTimer = setTimeout(() => {
    const isBehind = ({ blocked, last, wholeUpTo, messages }: ChatThread) =>
      !blocked && Number(last?.id ?? 0) > (wholeUpTo ?? newestServerId(messages))
    const waiting = useMessages
      .getState()
      .threads.filter(isBehind)
      .sort((a, b) => b.last!.at - a.last!.at)
      .slice(0, MOST_PREFETCHED)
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

let watched: number | null = null
/** The conversation that is on screen, until what this returns is called. */
export function keepFresh(id: number): () => void {
  watched = id
  return () => {
    if (watched === id) watched = null
  }
}

const LIST_PAUSE_MS = 4000
let catchUpTimer: ReturnType<typeof setTimeout> | undefined
let catchingUp = false

/** Brings what is shown up to date, after the phone may have missed something. */
export function catchUp(delay = 250): void {
  if (chatUser() < 0) return
  clearTimeout(catchUpTimer)
  catchUpTimer = setTimeout(readAgain, delay)
}

async function readAgain(): Promise<void> {
  if (document.hidden) {
    document.addEventListener('visibilitychange', () => catchUp(), { once: true })
    return
  }
  const userId = chatUser()
  const open = watched === null ? null : syncThread(watched)
  // A list that is on its way, or has just come, may be older than what was missed.
  const pause = hydrating || catchingUp ? LIST_PAUSE_MS : listed.userId === userId ? listed.at + LIST_PAUSE_MS - performance.now() : 0
  if (pause > 0) return catchUp(pause)
  if (listed.userId !== userId) return hydrateThreads(userId)
  catchingUp = true
  try {
    const askedAt = performance.now()
    const list = await listConversations(false).catch(() => null)
    // Who isn't in it may be archived, so nobody is dropped.
    if (list && userId === chatUser()) takeList({ ...list, complete: false }, askedAt)
    await open
    prefetchChanged(300)
  } finally {
    catchingUp = false
  }
}

const fetching = new Map<number, Promise<boolean>>()

/** Makes sure that a conversation is here. False: it can't be had. */
export function ensureThread(id: number): Promise<boolean> {
  if (threadOf(id)) return Promise.resolve(true)
  const fetched = fetching.get(id) ?? fetchThread(id).finally(() => fetching.delete(id))
  fetching.set(id, fetched)
  return fetched
}

async function fetchThread(id: number): Promise<boolean> {
  const userId = chatUser()
  if (userId < 0) return false
  const connection = currentConnection()
  const thread = await fetchConversation(id, userId)
  if (!thread || userId !== chatUser()) return false
  noteWhole(id, connection)
  addThread(thread)
  return true
}

const addedAt = new Map<number, number>()

/** Unless it has come by another way meanwhile. */
export function addThread(thread: ChatThread): void {
  addedAt.set(thread.id, performance.now())
  settle(...thread.messages.flatMap(({ clientId }) => clientId ?? []))
  setThreads((threads) => (threads.some(({ id }) => id === thread.id) ? threads : [...threads, thread]))
}
