import { useEffect, useEffectEvent } from 'react'
import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'
import { inviteCodeFromLink, routeForLink, safeRoute } from '#/core/links/deepLinks'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { goTo } from '#/notifications/navigateTo'
import { followInvite } from '#/rewards/invites/followInvite'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { hasEntered } from '../session/hasEntered'

interface AppPlugin extends PluginEvents {
  getLaunchUrl?: () => Promise<{ url?: string } | undefined>
}

/** Opens links that the system passes to the app, at the start and while it runs. */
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

  useEffect(() => {
    const app = nativePlugin<AppPlugin>('App')
    const first = new URLSearchParams(location.search).get('dl')
    if (first) openLink(first, true)
    else
      app
        ?.getLaunchUrl?.()
        .then((launch) => {
          // The shell returns the same launch link after every reload, such as after a sign-out.
          if (!launch?.url || launch.url === window.name) return
          window.name = launch.url
          openLink(launch.url, true)
        })
        .catch(() => {})
    return onPluginEvent<{ url: string }>(app, 'appUrlOpen', ({ url }) => openLink(url, false))
  }, [])
}
