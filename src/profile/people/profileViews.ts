import { useCountsStore } from '#/account/countsStore'
import { trackFunnel } from '#/account/funnel'
import { haptic } from '#/core/device/haptics'
import { onRealtimeEvent } from '#/core/realtime/socket'
import { navigateTo } from '#/notifications/navigateTo'
import { usePeopleListsStore } from '#/people/peopleListsStore'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import { requestViewsSheet, useViewsSheetStore } from './viewsSheetStore'

const NOTICE_MS = 5000

/** Says that somebody is looking at the profile right now, unless the visits are on screen already. `who` is a name, if it may be told. */
export function showProfileViewedToast({ who, avatar }: { [field: string]: unknown }): void {
  if (useViewsSheetStore.getState().open) return
  useCountsStore.getState().bumpViews(1)
  const name = typeof who === 'string' && who.trim() ? who : undefined
  haptic('select')
  trackFunnel('views.live.view', name ? 'named' : 'anon')

  const locale = getLocale()
  const open = () => {
    trackFunnel('views.live.tap')
    navigateTo('/me?sheet=views')
    requestViewsSheet()
  }
  pushAlert({
    id: 'views.live',
    title: name ? translate(locale, 'views.live.named', { name }) : translate(locale, 'views.live.title'),
    body: translate(locale, 'views.live.body'),
    avatar: typeof avatar === 'string' && avatar ? avatar : undefined,
    name,
    tone: 'gold',
    place: 'bottom',
    ms: NOTICE_MS,
    onPress: open,
    action: { label: translate(locale, name ? 'views.live.cta.named' : 'views.live.cta'), onPress: open },
  })
}

let listening = false

/** From now on a visit to the profile is told as it happens. */
export function listenForProfileViews(): void {
  if (listening) return
  listening = true
  onRealtimeEvent((_, event) => {
    if (event.name !== 'profile.viewed') return
    const { load } = usePeopleListsStore.getState()
    void load('views_today', true)
    void load('views', true)
    // The notice may come before any screen has asked for the texts.
    loadTexts().then(
      () => showProfileViewedToast(event),
      () => {},
    )
  })
}
