import { Suspense, useEffect } from 'react'
import { Navigate, useLocation, useNavigate, useNavigationType } from 'react-router'
import { useProfileStore } from '#/account/profileStore'
import { syncBackOnNavigation } from '#/core/device/backStack'
import { useKeyboardInsets } from '#/core/device/keyboard'
import { useAccountStore } from '#/core/net/accountStore'
import { flavorHome, routeAllowed, useFlavor } from '#/core/net/flavour'
import { useSessionStore } from '#/core/net/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { trackScreen } from '#/lib/analytics'
import { noteRoute } from '#/lib/crash'
import { BanScreen } from '#/safety/BanScreen'
import { Spinner } from '#/ui/kit/Spinner'
import { useInstallReferrer, useInstallStamp } from './install'
import { onDemand } from './onDemand'
import { isTabPath, screenAt } from './routes'
import { screenName } from './screenName'
import { keepSessionInSync } from './sessionSync'
import { TabShell } from './TabShell'
import { useDeepLinks } from './useDeepLinks'

const Layers = onDemand(async () => (await import('./layers')).Layers)

/** The one component below the router: what runs with the app, who may see what, and the screen of the current address. */
export function AppRoot() {
  const { pathname } = useLocation()
  const flavor = useFlavor()
  const banned = useAccountStore((account) => account.banned !== null)
  useKeyboardInsets()
  useDeepLinks()
  useInstallReferrer()
  useInstallStamp()
  useFollowedRoute()
  useRestoreDeepRoute()
  useEffect(keepSessionInSync, [])

  if (banned) return <BanScreen />
  const allowed = routeAllowed(pathname, flavor)
  const screen = allowed ? screenAt(pathname) : null
  const lost = !screen && !(allowed && isTabPath(pathname))
  return (
    <>
      {!screen?.alone && <TabShell />}
      {screen && (
        <div key={screen.key} className="fixed inset-0 z-50 bg-bg">
          <Suspense fallback={<ScreenLoading />}>{screen.content}</Suspense>
        </div>
      )}
      {lost && <Navigate replace to={flavorHome(flavor)} />}
      <Suspense>
        <Layers />
      </Suspense>
    </>
  )
}

const ScreenLoading = () => (
  <div className="grid h-full place-items-center text-ink-muted">
    <Spinner size={22} />
  </div>
)

/** Tells the back button, the crash reports and the analytics where the person is. */
function useFollowedRoute(): void {
  const { pathname, search } = useLocation()
  const type = useNavigationType()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the address is a step
  useEffect(() => syncBackOnNavigation(type), [type, pathname, search])
  useEffect(() => {
    noteRoute(pathname)
    trackScreen(screenName(pathname))
  }, [pathname])
}

/** A link that came before the person was signed in and set up opens once they are. */
function useRestoreDeepRoute(): void {
  const navigate = useNavigate()
  const userId = useSessionStore((session) => session.userId)
  const ready = useProfileStore((profile) => profile.done) && !!userId
  useEffect(() => {
    const route = ready && usePendingActionStore.getState().takeRoute()
    if (route) navigate(route, { replace: true })
  }, [ready, navigate])
}
