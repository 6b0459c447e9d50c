import { CheckCheck, Settings2 } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import { useViewsToday } from '#/account/countsStore'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { useList, useNum, useT } from '#/core/i18n/hooks'
import { useUnreadNotifications } from '#/core/unread/useUnreadNotifications'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { trackEvent } from '#/lib/analytics'
import { onBackground } from '#/lib/foreground'
import { numberOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { usePaintedValue } from '#/lib/usePaintedValue'
import { AdSlot } from '#/rewards/ads/AdSlot'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { LongList } from '#/ui/kit/lists/LongList'
import { SleepingBell } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { useScrollRestoration } from '#/ui/kit/scrolling/useScrollRestoration'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { Count } from '#/ui/kit/text/Count'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { destinationOf } from './destination'
import { type FilterId, NOTIF_CHANNEL_FILTER, NOTIF_FILTERS } from './display'
import { bandsOf, type FoldedEntry, NOTIF_DAY_MS, type NotificationBand } from './foldNotifications'
import { NotificationRow } from './NotificationRow'
import type { NotificationItem } from './notificationItem'
import {
  clearNotifications,
  deleteNotifications,
  loadAllNotifications,
  loadMoreNotifications,
  loadNotifications,
  markNotificationRead,
  seeNotifications,
} from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'
import { notificationSpec } from './registry'
import { SwipeRow } from './SwipeRow'
import { useWithoutFinishedMatches } from './stillOffered'

const PLACE = '/notifications'
/** Rows that fit on a phone's screen. */
const FIRST_ROWS = 10
/** The height of most rows, with the gap below. */
const ROW_PX = 76

const chipOf = ({ type }: NotificationItem): FilterId => NOTIF_CHANNEL_FILTER[notificationSpec(type).channel]
const loadChip = (chip: FilterId) => (chip === 'all' ? loadAllNotifications() : loadNotifications(chip))

function removeEntry({ ids }: FoldedEntry): void {
  useNotificationsStore.getState().remove(ids)
  void deleteNotifications(ids)
}

/**
 * Items that arrived while the phone was locked stay new. If there are none of these, older items that were never loaded also count as
 * seen, unless the list shows only one kind.
 */
function markShownSeen(shown: ReadonlySet<string>): void {
  const { feed, unread, filter } = useNotificationsStore.getState()
  const unseen = feed.filter(({ seen }) => !seen).map(({ id }) => id)
  // If the list never loaded, the user has seen nothing.
  if (unread === null || (!unread && !unseen.length)) return
  const seen = unseen.filter((id) => shown.has(id))
  if (seen.length === unseen.length && filter === null) seeNotifications()
  else if (seen.length) seeNotifications(seen)
}

/** The user's notifications, newest first. Those that were on screen count as seen when the user leaves them or the app. */
export function NotificationsScreen() {
  const t = useT()
  const navigate = useNavigate()
  const [ask, question] = useConfirm()
  const now = useNow(MINUTE)
  const gold = useWalletStore((wallet) => wallet.gold)
  const [query] = useSearchParams()
  const replace = useReplace()
  const [chip, setChip] = useState(() => NOTIF_FILTERS.find(({ id }) => id === query.get('filter'))?.id ?? 'all')
  const { feed, cursor, loading, filter, state, unread } = useNotificationsStore()
  const listed = useWithoutFinishedMatches(feed)
  const isChosen = (item: NotificationItem) => chip === 'all' || chipOf(item) === chip
  const page = useScrollRestoration()
  const [shown, setShown] = useState<ReadonlySet<string>>(new Set())
  const news = feed.filter((item) => !item.seen && isChosen(item) && !shown.has(item.id)).map(({ id }) => id)
  // Each like that joins them must not start the second anew, so they aren't identified by their ids.
  useImpression(page, unread === null || !news.length ? null : `${chip} after ${shown.size}`, () => setShown(new Set([...shown, ...news])))

  // The badge must not count what the list leaves out.
  useEffect(() => {
    const over = feed.filter((item) => !item.seen && !listed.includes(item))
    if (over.length) seeNotifications(over.map(({ id }) => id))
  }, [feed, listed])

  const loadChosen = useEffectEvent(() => loadChip(chip))
  const markVisibleSeen = useEffectEvent(() => markShownSeen(shown))
  useEffect(() => {
    void loadChosen()
    // A game in an invitation may have ended since.
    void refreshGamesHub()
    // The system may end the app in the background, so they count then, too.
    const stop = onBackground(() => markVisibleSeen())
    return () => {
      stop()
      markVisibleSeen()
    }
  }, [])

  async function openEntry(entry: FoldedEntry): Promise<void> {
    const { ids, head } = entry
    const isStillHere = guardNavigation()
    trackEvent('notification_open', { type: head.type, surface: 'notifications', folded: ids.length })
    seeNotifications(entry.ids)
    void markNotificationRead(head.id)
    const list = entry.actors.length > 1 && notificationSpec(head.type).manyIn
    const place = list ? `/me?sheet=${list}` : await destinationOf(head)
    if (isStillHere() && place && place !== PLACE) navigate(place)
  }

  const confirmClear = () =>
    ask({
      title: t('notifications.clearAsk'),
      text: t('notifications.clearBody'),
      confirm: t('notifications.clearYes'),
      cancel: t('notifications.cancel'),
      danger: true,
      run: () => {
        useNotificationsStore.getState().clear()
        void clearNotifications(chip)
      },
    })

  const bands = bandsOf(listed.filter(isChosen), now, gold)
  const isWaiting = loading || unread === null
  /** Whether the list has the chosen items. After a failure, it is still the previous one. */
  const isFor = filter === null || filter === chip

  const more = cursor && <InfiniteSentinel loading={loading} onMore={() => loadMoreNotifications(filter)} />

  function renderBody() {
    if (state === 'error' && !(isFor && bands.length))
      return <OfflineState title={t('notifications.offline')} onRetry={() => loadChip(chip)} />
    if (!bands.length && (isWaiting || cursor))
      return (
        <>
          <ListSkeleton faces />
          {more}
        </>
      )
    if (chip === 'all' && !listed.length)
      return (
        <>
          <EmptyState drawing={<SleepingBell />} title={t('notifications.empty.title')} text={t('notifications.empty.body')} />
          <AdSlot slot="notifications.empty.promo" />
        </>
      )
    if (!bands.length) return <EmptyState drawing={<SleepingBell />} title={t('notifications.empty.filter')} />
    return (
      <Bands bands={bands} now={now} onOpen={openEntry}>
        {more || (
          <Button variant="ghost" className="mx-auto" onClick={confirmClear}>
            {t('notifications.clear')}
          </Button>
        )}
      </Bands>
    )
  }

  return (
    <Screen
      header={<Title />}
      action={<Actions />}
      bar={
        <Chips
          chip={chip}
          onChoose={(next) => {
            if (next === chip) return
            // The next list may lack these items.
            markShownSeen(shown)
            setChip(next)
            // For when the user comes back from what a notification opens.
            replace(next === 'all' ? PLACE : `${PLACE}?filter=${next}`)
            void loadChip(next)
          }}
        />
      }
      onRefresh={() => loadChip(chip)}
      ref={page}
      className="gap-4 px-3"
    >
      {renderBody()}
      {question}
    </Screen>
  )
}

function Title() {
  const t = useT()
  const unread = useUnreadNotifications()
  return (
    <h1 className="h1 flex items-center gap-1.5">
      <span className="truncate">{t('notifications.title')}</span>
      <Count value={unread} className="small leading-[22px]" />
    </h1>
  )
}

function Actions() {
  const t = useT()
  const navigate = useNavigate()
  const unread = useUnreadNotifications()
  return (
    <>
      {unread > 0 && (
        <IconButton label={t('notifications.markAll')} tone="brand" className="size-10" onClick={() => seeNotifications()}>
          <CheckCheck size={22} />
        </IconButton>
      )}
      <IconButton label={t('notifications.settings')} className="size-10" onClick={() => navigate('/settings/notifications')}>
        <Settings2 size={21} />
      </IconButton>
    </>
  )
}

function Chips({ chip, onChoose }: { chip: FilterId; onChoose: (chip: FilterId) => void }) {
  const t = useT()
  const num = useNum()
  const whole = useNotificationsStore(({ feed, filter }) => (chip === 'all' && filter === null ? feed : null))
  // With another filter the list is incomplete, so the counts stay as they were.
  const [counted, setCounted] = useState(whole ?? [])
  if (whole && whole !== counted) setCounted(whole)
  const unseen = counted.filter(({ seen }) => !seen).map(chipOf)
  return (
    <Scroller className="-mx-4 flex gap-2 px-4">
      {NOTIF_FILTERS.map(({ id, label }) => {
        const count = unseen.filter((filter) => filter === id).length
        return (
          <Chip key={id} active={id === chip} onClick={() => onChoose(id)}>
            {t(label)}
            {count > 0 && <b className="tiny text-love">{num(count)}</b>}
          </Chip>
        )
      })}
    </Scroller>
  )
}

/** The first `count` rows of all bands. */
function firstRows(bands: readonly NotificationBand[], count: number): NotificationBand[] {
  const [first, ...rest] = bands
  if (!first || count <= 0) return []
  return [{ ...first, entries: first.entries.slice(0, count) }, ...firstRows(rest, count - first.entries.length)]
}

interface BandsProps {
  bands: readonly NotificationBand[]
  now: number
  onOpen: (entry: FoldedEntry) => void
  /** Follows the last row. */
  children: ReactNode
}

function Bands({ bands, now, onOpen, children }: BandsProps) {
  const t = useT()
  const navigate = useNavigate()
  const hasOpened = usePaintedValue(true, false)
  const rows = (hasOpened ? bands : firstRows(bands, FIRST_ROWS)).map(({ band, entries }, k) => (
    <section key={band} className="flex flex-col gap-1.5">
      <header className="flex items-baseline gap-2 px-2 pb-1">
        <h2 className="h3 shrink-0">{t(`notifications.${band}`)}</h2>
        {band === 'today' && <Summary now={now} />}
      </header>
      <LongList items={entries} rowHeight={ROW_PX} className="flex flex-col gap-1.5">
        {(entry) => (
          <SwipeRow key={entry.key} onSee={entry.seen ? undefined : () => seeNotifications(entry.ids)} onRemove={() => removeEntry(entry)}>
            <NotificationRow
              entry={entry}
              now={now}
              onOpen={onOpen}
              onSeen={({ ids }) => seeNotifications(ids)}
              onRemove={removeEntry}
              onAccepted={(threadId) => {
                seeNotifications(entry.ids)
                navigate(`/messages/${threadId}`)
              }}
            />
          </SwipeRow>
        )}
      </LongList>
      {k === 0 && hasOpened && <AdSlot slot="notifications.feed.inline" className="mt-2" />}
    </section>
  ))
  return (
    <>
      {rows}
      {hasOpened && children}
    </>
  )
}

/** Sums up the last 24 hours in one line. */
function Summary({ now }: { now: number }) {
  const t = useT()
  const num = useNum()
  const list = useList()
  const views = useViewsToday()
  const { around } = useFlavor()
  const feed = useNotificationsStore((state) => state.feed)
  const recent = feed.filter(({ at }) => now - at < NOTIF_DAY_MS)
  const countOfTypes = (...types: string[]) => recent.filter(({ type }) => types.includes(type)).length
  const sumOfType = (wanted: string) =>
    recent.reduce((total, { type, params }) => total + (type === wanted ? (numberOf(Number(params.count)) ?? 0) : 0), 0)
  const totals = {
    // Without this part of the app, no page lists the visitors.
    views: around ? views : 0,
    matches: countOfTypes('match.new'),
    turns: countOfTypes('turn.yours', 'turn.expiring'),
    messages: sumOfType('message.new'),
  }
  const phrases = (Object.keys(totals) as (keyof typeof totals)[]).map(
    (name) => totals[name] > 0 && t(`notifications.sum.${name}`, { n: num(totals[name]) }),
  )
  return <p className="tiny truncate text-ink-muted">{list(phrases)}</p>
}
