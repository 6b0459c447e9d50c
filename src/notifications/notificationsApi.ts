import { serverNow } from '#/core/clock/serverClock'
import { apiRequest, type WriteOptions } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { requestTimeOf } from '#/core/net/request/responseAge'
import type { Topic } from '#/core/net/request/topics'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { afterEventGap, onRealtimeEvent, pollWithoutSocket } from '#/core/realtime/socket'
import { isSessionEnded } from '#/core/session/sessionChange'
import { currentSessionId } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf, idOf, itemsOf, numberOf, readList } from '#/lib/readFields'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { SECOND } from '#/lib/time'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { type NotificationItem, normalizeNotification } from './notificationItem'
import { allItems, useNotificationsStore } from './notificationsStore'
import { isKnownType, notificationSpec } from './registry'

export const NOTIFICATIONS_PAGE = 40

const notificationsState = () => useNotificationsStore.getState()
const isNarrow = (filter?: string | null): filter is string => !!filter && filter !== 'all'

const isNew = ({ seen }: NotificationItem) => !seen

interface Page {
  items: NotificationItem[]
  cursor: string | null
  unread: number
  requestedAt: number
}

export async function fetchNotificationsPage(cursor: string | null, filter?: string | null): Promise<Page> {
  const query = new URLSearchParams({ limit: String(NOTIFICATIONS_PAGE) })
  if (cursor) query.set('cursor', cursor)
  if (isNarrow(filter)) query.set('filter', filter)
  const response = await apiRequest(`/me/notifications?${query}`, { reads: ['notifications'] })
  const { data, meta } = fieldsOf(response)
  const { cursor: next, unread } = fieldsOf(meta)
  const serverItems = readList(data, normalizeNotification)
  const items = serverItems.flatMap(applyPendingMarks)
  const seenSince = serverItems.filter(isNew).length - items.filter(isNew).length
  return {
    items,
    cursor: idOf(next),
    unread: Math.max(0, (numberOf(unread) ?? 0) - seenSince),
    requestedAt: requestTimeOf(response),
  }
}

/** What has arrived since a page was requested. The page may lack it, and its count is older. */
const arrivedSince = ({ requestedAt }: Page): NotificationItem[] =>
  allItems(notificationsState()).filter(({ id }) => received().get(id)! > requestedAt)

const currentUnread = (page: Page): number => (arrivedSince(page).length ? notificationsState().unread : null) ?? page.unread

/** The latest request for the list. Responses to earlier ones are ignored. */
let latestRequest: { filter: string | null } = { filter: null }

async function loadFirst(filter: string | null): Promise<boolean> {
  const request = { filter }
  latestRequest = request
  const sessionId = currentSessionId()
  const isCurrent = () => request === latestRequest && sessionId === currentSessionId()
  try {
    const page = await fetchNotificationsPage(null, filter)
    if (!isCurrent()) return true
    if (!isNarrow(filter)) handleMissed(page.items)
    notificationsState().reset([...arrivedSince(page), ...page.items], page.cursor, currentUnread(page), filter)
    return true
  } catch (error) {
    rethrowBug(error)
    if (isCurrent()) notificationsState().failed(filter)
    return !isCurrent()
  }
}

type ReadAgain = Record<Topic, (item: NotificationItem) => Promise<unknown>>
let readAgain: ReadAgain | null = null
/** Called by `app/staleLists.ts`, which knows the features that keep these lists. */
export const provideStaleLists = (lists: ReadAgain): void => {
  readAgain = lists
}

/**
 * Reloads the lists that an item has made stale. `type` is the server's type, because an item that lacks data for its text has changed
 * something all the same.
 */
function reloadStaleLists(item: NotificationItem, type: unknown = item.type): void {
  for (const list of (isKnownType(type) && notificationSpec(type).stale) || []) readAgain?.[list](item).catch(rethrowBug)
}
const isPayment = (type: unknown) => isKnownType(type) && notificationSpec(type).pays === true

/**
 * Everything received so far, because the list forgets items while it is filtered. With the time of its event, as `performance.now()`; 0 if
 * it came in a list.
 */
const received = perUserMemory(() => new Map<string, number>())

/** Handles notifications that were sent while the connection was interrupted. */
function handleMissed(items: readonly NotificationItem[]): void {
  // At the start, lists and balances are read anyway, so only what has come since then matters.
  const since = notificationsState().unread === null ? serverNow() - performance.now() : 0
  // A tap in the phone's tray may have marked them as seen already.
  const missed = items.filter(({ id, at }) => at > since && !received().has(id))
  for (const { id } of items) received().set(id, received().get(id) ?? 0)
  if (missed.some(({ type }) => isPayment(type))) refreshHoldings()
  for (const item of missed) reloadStaleLists(item)
}

let running = 0
async function trackLoading<T>(load: Promise<T>): Promise<T> {
  running++
  notificationsState().setLoading(true)
  const answer = await load
  running--
  notificationsState().setLoading(running > 0)
  return answer
}

/** Loads the newest items of all kinds. Resolves to false if there was no response. */
export const loadAllNotifications = (): Promise<boolean> => loadFirst(null)

/** Does the same in the background. A filtered list stays, because the user may be reading it. */
export const refreshNotifications = (): Promise<boolean> => (isNarrow(latestRequest.filter) ? fetchNewItems() : loadAllNotifications())

/** Loads the list again with its filter, because it may lack a change of the user. */
export const reloadNotifications = (): Promise<boolean> => loadFirst(latestRequest.filter)

/** Loads the newest items of one filter. */
export const loadNotifications = (filter: string): Promise<boolean> => trackLoading(loadFirst(filter))

/** Returns false if the next page couldn't be loaded. */
export async function loadMoreNotifications(filter?: string | null): Promise<boolean> {
  const list = notificationsState()
  if (!list.cursor || list.loading) return true
  const sessionId = currentSessionId()
  const page = await trackLoading(fetchNotificationsPage(list.cursor, filter).catch(orElse(null)))
  const { cursor, filter: shown, append } = notificationsState()
  // Another list may have replaced it, which this page doesn't continue.
  if (page && cursor === list.cursor && shown === list.filter && sessionId === currentSessionId()) append(page.items, page.cursor)
  return !!page
}

/** Every event and response contains the new unread count, except for what this phone hasn't reported yet. */
function updateUnread(reply: unknown): void {
  const unread = numberOf(fieldsOf(reply).unread)
  if (unread !== null) notificationsState().setUnread(unread - unreportedIds().length)
}

interface Marked {
  path: string
  method?: 'DELETE'
  json?: object
}
/** The items that a write is about. */
const idsOf = ({ path, json }: Marked) => (json ? itemsOf(fieldsOf(json).ids) : [Number(path.split('/')[3])])
/** Queued writes for single items. */
const marks = queuedWrite<Marked>('notification', {
  changes: ['notifications'],
  dedupeKey: ({ path }) => path,
  call: (mark) => mark,
  // While two people are writing to each other, each message has its own notification, which counts as seen at once.
  pause: 2 * SECOND,
  onSuccess: (_, reply) => updateUnread(reply),
  onRefused: null,
})
const PLACE = '/me/notifications'
const SEEN = `${PLACE}/seen`
/** The items that the user has seen, and the server doesn't know yet. */
const unreportedIds = () => marks.pending().flatMap(({ data }) => (data.path === SEEN ? idsOf(data) : []))

/** Applies the changes that the server doesn't know yet. An empty array means that the user has removed the item. */
function applyPendingMarks(item: NotificationItem): NotificationItem | [] {
  const pending = marks.pending().filter(({ data }) => idsOf(data).includes(Number(item.id)))
  if (pending.some(({ data }) => data.method === 'DELETE')) return []
  return pending.length ? { ...item, seen: true } : item
}

/** Keeps only the server's ids. Some pushes have an id of their own, which the server doesn't know. */
const serverIds = (ids: readonly string[]) => ids.map((id) => (id.trim() ? Number(id) : Number.NaN)).filter(Number.isFinite)

/** Changes all items. This can't be queued, because it would also affect later ones. */
async function changeAll(path: string, request: Pick<WriteOptions, 'method' | 'json'>): Promise<void> {
  updateUnread(await apiRequest(`${PLACE}/${path}`, { ...request, changes: ['notifications'], fireAndForget: true }))
}

/** Without ids: all items. If that request gets no response, a queued write names the items that were here. */
export async function markNotificationsSeen(ids?: readonly string[]): Promise<void> {
  if (!ids) {
    const here = allItems(notificationsState()).map(({ id }) => id)
    return changeAll('seen', { method: 'POST', json: {} }).catch((error) => {
      rethrowBug(error)
      return isRefusal(error) || isSessionEnded(error) ? undefined : markNotificationsSeen(here)
    })
  }
  const numbers = serverIds(ids)
  if (numbers.length) await marks.enqueue({ path: SEEN, json: { ids: [...new Set([...unreportedIds(), ...numbers])] } })
}

/** Marks items as seen here and on the server, whose count would otherwise bring them back. Without ids: all items. */
export function seeNotifications(ids?: readonly string[]): void {
  notificationsState().markSeen(ids)
  void markNotificationsSeen(ids)
}

export async function markNotificationRead(id: string): Promise<void> {
  for (const number of serverIds([id])) await marks.enqueue({ path: `${PLACE}/${number}/read` })
}

export async function deleteNotifications(ids: readonly string[]): Promise<void> {
  await Promise.all(serverIds(ids).map((number) => marks.enqueue({ method: 'DELETE', path: `${PLACE}/${number}` })))
}

/** Not retried, because a later request would also remove newer items. The user sees if it has failed. */
export async function clearNotifications(filter?: string | null): Promise<void> {
  const query = isNarrow(filter) ? `?filter=${encodeURIComponent(filter)}` : ''
  await changeAll(`clear${query}`, { method: 'DELETE' }).catch((error) => {
    rethrowBug(error)
    notificationsState().failed()
  })
}

const ASK_EVERY_MS = 30 * SECOND
/** Adds the newest items to a filtered list. In the whole list, others could be missing between them and the earlier ones. */
async function fetchNewItems(): Promise<boolean> {
  // Without a first page, the list wouldn't know that there are older ones.
  if (notificationsState().unread === null) return loadAllNotifications()
  const sessionId = currentSessionId()
  const page = await fetchNotificationsPage(null).catch(orElse(null))
  if (!page || sessionId !== currentSessionId()) return !!page
  handleMissed(page.items)
  const unread = currentUnread(page)
  notificationsState().receive(page.items)
  notificationsState().setUnread(unread)
  return true
}

/** Adds live notifications to the list, and reloads the list after every gap in the connection. */
export function listenForNotifications(): void {
  onRealtimeEvent((_, event) => {
    if (event.name !== 'notification.new') return
    const item = normalizeNotification(event.notification)
    const { type } = fieldsOf(event.notification)
    if (isPayment(type)) refreshHoldings()
    reloadStaleLists(item, type)
    received().set(item.id, performance.now())
    notificationsState().receive([item])
    updateUnread(event)
  })
  afterEventGap(() => void refreshNotifications())
  pollWithoutSocket(refreshNotifications, ASK_EVERY_MS)
}
