import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'react-router'
import { canOpenQuickStart } from '#/account/setup/quickStartGate'
import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import { inviteCodeFromLink, inviterFromLink, routeForLink, safeRoute } from '#/core/links/deepLinks'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { findSentOtp } from '#/core/signIn/signInApi'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { SECOND } from '#/lib/time'
import { goTo } from '#/notifications/navigateTo'
import { followInvite } from '#/rewards/invites/followInvite'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { hasEntered } from '../session/hasEntered'
import { keepPlace } from './keepPlace'
import type { RestoredResult } from './restoredPhotos'

interface AppPlugin extends PluginEvents {
  getLaunchUrl?: () => Promise<{ url?: string } | undefined>
}

const loadPhotos = () => import('./restoredPhotos')

/** The last sign-in link that the user has followed or declined. */
const ANSWERED_KEY = phoneKey('kv.link.answered')

/** Opens links and photos that the system passes to the app, at the start and while it runs. */
export function useDeepLinks(): void {
  const navigate = useNavigate()
  const openLink = useEffectEvent((link: string, replace: boolean) => {
    const code = inviteCodeFromLink(link)
    if (code && !hasEntered()) useReferralStore.getState().capture(code, 'link')
    // The service worker passes a path instead of a link.
    const route = link.startsWith('/') ? safeRoute(link) : routeForLink(link)
    // A match that opens below the first steps can't be seen, and its clock would run.
    const isLater = route !== null && canOpenQuickStart() && !route.startsWith('/auth/link/')
    // There, the user may still sign in to another account.
    if (isLater) usePendingActionStore.getState().park(route, true)
    else if (route) goTo(navigate, route, { replace })
    // A link to a friend's table also contains their invite code.
    if (code && isLater) useReferralStore.setState({ unasked: code })
    else if (code && hasEntered()) void followInvite(code, { inviter: inviterFromLink(link), opensPage: route !== null })
    // The link waits. It is removed from the address, because a reload would follow it again.
    if (route && replace && (isLater || useLinkQuestion.getState().route)) navigate('/', { replace })
  })

  const openPlace = useEffectEvent((path: string) => goTo(navigate, path, { replace: true }))

  const { pathname } = useLocation()
  useEffect(() => {
    if (!pathname.startsWith('/auth/link/')) return
    // Whoever has requested the link here, and couldn't sign in, may tap it again. Any other link was declined: if Android restarted the app
    // with it after the user has requested a code, it would sign them in to somebody else's account.
    return () => void ((hasEntered() || !findSentOtp()) && writeText(ANSWERED_KEY, pathname))
  }, [pathname])

  useEffect(keepPlace, [])

  useEffect(() => {
    const app = nativePlugin<AppPlugin>('App')
    const first = new URLSearchParams(location.search).get('dl')
    const launched = app?.getLaunchUrl?.().then(
      (launch) => launch?.url,
      () => undefined,
    )
    if (first) openLink(first, true)
    else
      void launched?.then((link) => {
        // The shell returns the same launch link after every reload, such as after a sign-out, and after Android has ended the app.
        if (!link || link === window.name) return
        window.name = link
        if ((routeForLink(link) ?? '') !== readText(ANSWERED_KEY)) openLink(link, true)
      })
    let isStarting = true
    setTimeout(() => {
      isStarting = false
    }, SECOND)
    const ends = [
      onPluginEvent<{ url: string }>(app, 'appUrlOpen', async ({ url }) => {
        // The shell may pass the launch link in this way, too.
        if (!isStarting || url !== (await launched)) openLink(url, false)
      }),
      onPluginEvent<RestoredResult>(app, 'appRestoredResult', async (result) => {
        const { receiveRestoredPhotos } = await loadPhotos()
        await receiveRestoredPhotos(result, openPlace)
      }),
    ]
    return () => {
      for (const end of ends) end()
    }
  }, [])
}
