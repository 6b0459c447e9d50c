import { create } from 'zustand'
import { syncSettings } from '#/account/settingsSync'
import { serverNow } from '#/core/clock/serverClock'
import { withFirstPage } from '#/core/net/reading/pagedRequests'
import { onUserLeft, persisted } from '#/core/storage/persistedStore'
import { useUnreadNotificationsStore } from '#/core/unread/useUnreadNotifications'
import { optionalList } from '#/lib/readFields'
import { onBlocksChanged } from '#/people/blocked'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { type ChannelId, type ChannelPrefs, DEFAULT_CHANNEL_PREFS, NOTIF_CHANNEL_ORDER, NOTIFICATION_CHANNELS } from './channels'
import { isFromBlocked, type NotificationItem, normalizeNotification } from './notificationItem'
import { isShownNotification } from './registry'

interface QuietHours {
  /** In minutes after local midnight. */
  quietFrom: number
  quietTo: number
  quietOn: boolean
}

interface Preferences extends QuietHours {
  channels: ChannelPrefs
  /** How often the system's dialog was shown and when last, and how often the user has postponed it. */
  permission: { asked: number; lastAt: number; declinedSoft: number }
}

interface NotificationsState extends Preferences {
  /** Newest first. Contains only items for parts of the app that this user has, and none from blocked people or about reported comments. */
  feed: NotificationItem[]
  /** The other items. Those from blocked people return to the list when the block ends. */
  hidden: NotificationItem[]
  /** Cursor of the next older page; null at the end. */
  cursor: string | null
  /** The server's count, which includes `hidden`; null until it has sent one. */
  unread: number | null
  /** `error`: the first page couldn't be loaded, and the list is empty or was loaded with another filter. */
  state: 'idle' | 'error'
  loading: boolean
  /** The filter with which the list was loaded; null for all. */
  filter: string | null

  receive: (items: readonly NotificationItem[]) => void
  /** Takes over a new first page. */
  reset: (items: readonly NotificationItem[], cursor: string | null, unread: number, filter?: string | null) => void
  append: (items: readonly NotificationItem[], cursor: string | null) => void
  setLoading: (loading: boolean) => void
  /** The list with this filter couldn't be loaded. Without one: the present list couldn't be changed. */
  failed: (filter?: string | null) => void
  setUnread: (count: number) => void
  /** Without ids: all items. */
  markSeen: (ids?: readonly string[]) => void
  remove: (ids: readonly string[]) => void
  clear: () => void
  setChannel: (channel: ChannelId, on: boolean) => void
  setQuiet: (change: Partial<QuietHours>) => void
  noteAsk: () => void
  forgetAsks: () => void
}

type Lists = Pick<NotificationsState, 'feed' | 'hidden'>

/** The list ends after this many, because each change goes through all of them. */
export const MAX_KEPT = 500

const newestFirst = (items: readonly NotificationItem[]) => [...items].sort((a, b) => b.at - a.at)

const isReported = ({ params: { commentId } }: NotificationItem) =>
  useReportQueue.getState().queue.some(({ key }) => key === `comment:${commentId}`)

function sortIntoLists(items: readonly NotificationItem[]): Lists {
  const all = newestFirst(items).slice(0, MAX_KEPT)
  const isShown = (item: NotificationItem) => isShownNotification(item) && !isFromBlocked(item) && !isReported(item)
  return { feed: all.filter(isShown), hidden: all.filter((item) => !isShown(item)) }
}
/** All loaded items, including hidden ones. */
export const allItems = ({ feed, hidden }: Lists) => [...feed, ...hidden]

/** Of two items with the same id, the later one replaces the earlier one. A seen item stays seen, because a push may arrive late. */
function mergeItems(lists: Lists, items: readonly NotificationItem[]): Lists {
  const all = new Map(allItems(lists).map((item) => [item.id, item]))
  for (const item of items) all.set(item.id, all.get(item.id)?.seen ? { ...item, seen: true } : item)
  return sortIntoLists([...all.values()])
}

const reduceCount = (unread: number | null, by: number) => (unread === null ? null : Math.max(0, unread - by))
const countUnseenOf = (feed: readonly NotificationItem[], ids: readonly string[]) =>
  feed.filter(({ id, seen }) => !seen && ids.includes(id)).length

const NOTHING_READ: Pick<NotificationsState, keyof Lists | 'cursor' | 'unread' | 'state' | 'loading' | 'filter'> = {
  feed: [],
  hidden: [],
  cursor: null,
  unread: null,
  state: 'idle',
  loading: false,
  filter: null,
}

const NEVER_ASKED: Preferences['permission'] = { asked: 0, lastAt: 0, declinedSoft: 0 }

/** The user's notifications, and their preferences for them. */
export const useNotificationsStore = create<NotificationsState>()(
  persisted(
    (set) => ({
      ...NOTHING_READ,
      channels: DEFAULT_CHANNEL_PREFS,
      permission: NEVER_ASKED,
      quietFrom: 30,
      quietTo: 8 * 60,
      quietOn: true,

      receive: (items) =>
        set((now) => {
          const { unread } = now
          const known = new Set(allItems(now).map(({ id }) => id))
          let fresh = 0
          for (const { id, seen } of items) {
            if (!known.has(id) && !seen) fresh++
            known.add(id)
          }
          return { ...mergeItems(now, items), unread: unread === null ? null : unread + fresh }
        }),
      reset: (first, next, unread, filter = null) =>
        set((now) => {
          const known = now.unread !== null && filter === now.filter ? newestFirst(allItems(now)) : []
          const { items, cursor } = withFirstPage('items', { items: known, cursor: now.cursor }, { items: first, cursor: next })
          return { ...sortIntoLists(items), cursor, unread, filter, state: 'idle' }
        }),
      append: (items, cursor) =>
        set((now) => {
          const lists = mergeItems(now, items)
          return { ...lists, cursor: allItems(lists).length < MAX_KEPT ? cursor : null }
        }),
      setLoading: (loading) => set({ loading }),
      failed: (filter) =>
        set((now) => {
          const isSame = filter === undefined || filter === now.filter
          return { state: isSame && now.feed.length ? 'idle' : 'error', loading: false }
        }),
      setUnread: (count) => set({ unread: Math.max(0, count) }),
      markSeen: (ids) =>
        set(({ feed, hidden, unread }) => {
          const markItem = (item: NotificationItem) => (item.seen || (ids && !ids.includes(item.id)) ? item : { ...item, seen: true })
          return {
            feed: feed.map(markItem),
            hidden: hidden.map(markItem),
            unread: reduceCount(unread, ids ? countUnseenOf([...feed, ...hidden], ids) : Number.POSITIVE_INFINITY),
          }
        }),
      remove: (ids) =>
        set(({ feed, unread }) => ({
          feed: feed.filter(({ id }) => !ids.includes(id)),
          unread: reduceCount(unread, countUnseenOf(feed, ids)),
        })),
      clear: () => set({ feed: [], hidden: [], cursor: null, unread: 0, state: 'idle' }),

      setChannel: (channel, on) => {
        if (NOTIFICATION_CHANNELS[channel].optional) set(({ channels }) => ({ channels: { ...channels, [channel]: on } }))
      },
      setQuiet: ({ quietFrom, quietTo, quietOn }) =>
        set((now) => ({
          quietFrom: quietFrom ?? now.quietFrom,
          quietTo: quietTo ?? now.quietTo,
          quietOn: quietOn ?? now.quietOn,
        })),
      forgetAsks: () => set({ permission: NEVER_ASKED }),
      noteAsk: () => set(({ permission }) => ({ permission: { ...permission, asked: permission.asked + 1, lastAt: serverNow() } })),
    }),
    {
      name: 'kv.notifications',
      scope: 'user',
      version: 1,
      partialize: ({ channels, permission, quietFrom, quietTo, quietOn }): Preferences => ({
        channels,
        permission,
        quietFrom,
        quietTo,
        quietOn,
      }),
      // Earlier versions of the app also stored the list.
      read: ({ feed }) => ({ feed: optionalList(feed, (item) => (isShownNotification(item) ? normalizeNotification(item) : null)) }),
      migrate: (stored) => stored,
    },
  ),
)

/** Whether the quiet hours apply now, by the phone's time zone. They may span midnight. */
export function isQuietNow(): boolean {
  const { quietOn, quietFrom, quietTo } = useNotificationsStore.getState()
  const now = new Date(serverNow())
  const minute = now.getHours() * 60 + now.getMinutes()
  const [isBegun, isOver] = [minute >= quietFrom, minute >= quietTo]
  return quietOn && (quietFrom <= quietTo ? isBegun && !isOver : isBegun || !isOver)
}

// A guest who creates an account keeps the preferences, but not the list.
onUserLeft(() => useNotificationsStore.setState(NOTHING_READ))

const sortAgain = () => useNotificationsStore.setState(sortIntoLists(allItems(useNotificationsStore.getState())))
onBlocksChanged(sortAgain)
useReportQueue.subscribe(sortAgain)

useNotificationsStore.subscribe(({ unread, feed, hidden }) => {
  const countUnseen = (items: readonly NotificationItem[]) => items.filter(({ seen }) => !seen).length
  const total = unread === null ? countUnseen(feed) : Math.max(0, unread - countUnseen(hidden))
  if (total !== useUnreadNotificationsStore.getState().total) useUnreadNotificationsStore.setState({ total })
})

syncSettings({
  name: 'settings/notify/messages',
  group: 'notify',
  read: () => {
    const { channels } = useNotificationsStore.getState()
    return Object.fromEntries(NOTIF_CHANNEL_ORDER.map((id) => [id, channels[id]]))
  },
  apply: (fields) => {
    for (const id of NOTIF_CHANNEL_ORDER) if (typeof fields[id] === 'boolean') useNotificationsStore.getState().setChannel(id, fields[id])
  },
  subscribe: useNotificationsStore.subscribe,
})
