import { useCountsStore } from '#/account/countsStore'
import { trackFunnel } from '#/account/funnel'
import { getFlavor } from '#/core/access/flavor'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { loadTexts } from '#/core/i18n/dictionaries'
import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { perUserMemory } from '#/core/storage/persistedStore'
import { numberOf, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { navigateTo } from '#/notifications/navigateTo'
import { isQuietNow, useNotificationsStore } from '#/notifications/notificationsStore'
import { isBlockedOrMuted, useBlocksStore } from '#/people/blocksStore'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { readName } from '#/people/readName'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { requestViewsSheet, useViewsSheetStore } from './viewsSheetStore'

const NOTICE_MS = 5000

type Visit = { [field: string]: unknown; at: number }
/** Profile views that haven't been announced yet. */
const unannounced = perUserMemory(() => ({ visits: [] as Visit[], cancel: () => {} }))

// The list shows all of them.
useViewsSheetStore.subscribe(({ open }) => {
  if (!open) return
  unannounced().cancel()
  unannounced().visits = []
})

/** Announces a profile view, unless the list of views is open. `who` is the viewer's name, if the user may see it. */
export function showProfileViewedToast(visit: Omit<Visit, 'at'>): void {
  if (useViewsSheetStore.getState().open) return
  useCountsStore.getState().bumpViews(1)
  // Without this part of the app, no page lists the viewers.
  if (!getFlavor().around || !useNotificationsStore.getState().channels.people) return
  const { ids, muted } = useBlocksStore.getState()
  if (isBlockedOrMuted(ids, muted, numberOf(visit.user_id) ?? 0)) return
  unannounced().visits.push({ ...visit, at: serverNow() })
  unannounced().cancel = whenFree('visits', announceVisits)
}

/** Announces several views that had to wait in a single notice. */
function announceVisits(): void {
  const { visits } = unannounced()
  unannounced().visits = []
  const [only, ...more] = visits
  if (!only || useViewsSheetStore.getState().open) return
  const name = (!more.length && readName(only.who)) || undefined
  if (!isQuietNow()) haptic('select')
  trackFunnel('views.live.view', name ? 'named' : 'anon')

  const locale = getLocale()
  const openViews = () => {
    trackFunnel('views.live.tap')
    navigateTo('/me?sheet=views')
    requestViewsSheet()
  }
  const title = name ? translate(locale, 'views.live.named', { name }) : translate(locale, 'views.live.title')
  pushAlert({
    id: 'views.live',
    title: more.length ? translate(locale, 'notif.people.views', { n: formatNum(visits.length, locale) }) : title,
    // It may have waited for the end of a match.
    body: more.length || elapsedSince(only.at) > MINUTE ? undefined : translate(locale, 'views.live.body'),
    avatar: (name && textOf(only.avatar)) || undefined,
    name,
    tone: 'gold',
    ms: NOTICE_MS,
    onPress: openViews,
    action: { label: translate(locale, name || more.length ? 'views.live.cta.named' : 'views.live.cta'), onPress: openViews },
  })
}

let listening = false

/** Starts to announce profile views as they happen. */
export function listenForProfileViews(): void {
  if (listening) return
  listening = true
  onRealtimeEvent((_, event) => {
    if (event.name !== 'profile.viewed') return
    const { load, markOutdated } = usePeopleListsStore.getState()
    // Only the user's own page shows this list. It loads outdated lists when it opens.
    const isShown = useViewsSheetStore.getState().open || location.pathname === '/me'
    void (isShown ? load('views', true) : markOutdated('views'))
    // The event may arrive before any screen has loaded the texts.
    loadTexts()
      .then(
        () => showProfileViewedToast(event),
        () => {},
      )
      // The notice counts each visit, but the server each visitor of the day.
      .then(() => load('views_today', true))
  })
}
