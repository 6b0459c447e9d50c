import { useEffect, useEffectEvent } from 'react'
import { useNavigate } from 'react-router'
import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import { inviteCodeFromLink, routeForLink, safeRoute } from '#/core/net/deepLinks'
import { useLinkQuestion } from '#/core/net/openFromOutside'
import { goTo } from '#/notifications/navigateTo'
import { followInvite } from '#/rewards/invites/followInvite'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { hasEntered } from './hasEntered'

interface AppPlugin extends PluginEvents {
  getLaunchUrl?: () => Promise<{ url?: string } | undefined>
}

/** Opens the links that the system hands to the app, while it runs and when one starts it. */
export function useDeepLinks(): void {
  const navigate = useNavigate()
  const open = useEffectEvent((link: string, replace: boolean) => {
    const code = inviteCodeFromLink(link)
    if (code && !hasEntered()) useReferralStore.getState().capture(code, 'link')
    // The service worker opens the app with a path.
    const route = link.startsWith('/') ? safeRoute(link) : routeForLink(link)
    // A page that somebody shares carries their code too, and is about the page.
    if (code && !route && hasEntered()) void followInvite(code)
    if (!route) return
    goTo(navigate, route, { replace })
    // It waits for a word of the person, and not in the address: a reload would ask again.
    if (replace && useLinkQuestion.getState().route) navigate('/', { replace })
  })

  useEffect(() => {
    const app = nativePlugin<AppPlugin>('App')
    const first = new URLSearchParams(location.search).get('dl')
    if (first) open(first, true)
    else
      app
        ?.getLaunchUrl?.()
        .then((launch) => {
          // The shell names it again after every reload, such as that of a sign-out.
          if (!launch?.url || launch.url === window.name) return
          window.name = launch.url
          open(launch.url, true)
        })
        .catch(() => {})
    return onPluginEvent<{ url: string }>(app, 'appUrlOpen', ({ url }) => open(url, false))
  }, [])
}
