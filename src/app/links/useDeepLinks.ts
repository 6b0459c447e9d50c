import { useEffect, useEffectEvent } from 'react'
import { useLocation } from 'react-router'
import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import { inviteCodeFromLink, routeForLink, safeRoute } from '#/core/links/deepLinks'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { goTo } from '#/notifications/navigateTo'
import { followInvite } from '#/rewards/invites/followInvite'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { hasEntered } from '../session/hasEntered'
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
    if (route) goTo(navigate, route, { replace })
    // A link to a friend's table also contains their invite code.
    if (code && hasEntered()) void followInvite(code, route !== null)
    // The link waits for the user's confirmation. It is removed from the address, because a reload would ask again.
    if (route && replace && useLinkQuestion.getState().route) navigate('/', { replace })
  })

  const openPlace = useEffectEvent((path: string) => goTo(navigate, path, { replace: true }))

  const { pathname } = useLocation()
  useEffect(() => (pathname.startsWith('/auth/link/') ? () => writeText(ANSWERED_KEY, pathname) : undefined), [pathname])

  useEffect(() => {
    const app = nativePlugin<AppPlugin>('App')
    const first = new URLSearchParams(location.search).get('dl')
    if (first) openLink(first, true)
    else
      app
        ?.getLaunchUrl?.()
        .then((launch) => {
          // The shell returns the same launch link after every reload, such as after a sign-out, and after Android has ended the app.
          if (!launch?.url || launch.url === window.name || (routeForLink(launch.url) ?? '') === readText(ANSWERED_KEY)) return
          window.name = launch.url
          openLink(launch.url, true)
        })
        .catch(() => {})
    const ends = [
      onPluginEvent<{ url: string }>(app, 'appUrlOpen', ({ url }) => openLink(url, false)),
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
