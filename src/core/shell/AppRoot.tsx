import { Suspense, useDeferredValue, useEffect, useState } from 'react'
import { Navigate, useLocation, useNavigationType } from 'react-router'
import { syncBackOnNavigation } from '#/core/device/backStack'
import { useKeyboardInsets } from '#/core/device/keyboard'
import { useAccountStore } from '#/core/net/accountStore'
import { type Flavor, flavorHome, routeAllowed, useFlavor } from '#/core/net/flavour'
import { useSessionStore } from '#/core/net/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { trackScreen } from '#/lib/analytics'
import { noteRoute } from '#/lib/crash'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { useInstallReferrer, useInstallStamp } from './install'
import { onDemand, patiently } from './onDemand'
import { PartBoundary } from './PartBoundary'
import { screens } from './routes'
import { ScreenFrame } from './ScreenFrame'
import { findScreen, type OpenScreen } from './screen'
import { screenName } from './screenName'
import { TabShell } from './TabShell'
import { isMainPage, tabsFor } from './tabs'
import { useDeepLinks } from './useDeepLinks'

const BanScreen = onDemand(async () => (await import('#/safety/standing/BanScreen')).BanScreen)
const Layers = onDemand(async () => (await import('./layers')).Layers)

/** What an address opens in this person's app: a full screen, or one of their tabs. `null`: nothing. */
function placeAt(path: string, flavor: Flavor): OpenScreen | 'tab' | null {
  // The router finds screens whatever the letters' case.
  if (!routeAllowed(path.toLowerCase(), flavor)) return null
  if (tabsFor(flavor).some((tab) => tab.path === path)) return 'tab'
  const open = findScreen(screens, path)
  const needs = open?.screen.needs
  return needs && !flavor[needs] ? null : open
}

/** The one component below the router: what runs with the app, who may see what, and the screen of the current address. */
export function AppRoot() {
  const { pathname } = useLocation()
  const flavor = useFlavor()
  const entered = useSessionStore(({ userId, guestAt }) => !!userId || !!guestAt)
  const banned = useAccountStore((account) => account.banned !== null)
  useKeyboardInsets()
  useDeepLinks()
  useInstallReferrer()
  useInstallStamp()
  useFollowedRoute()
  useSessionSync()

  /** What nobody has opened yet comes after the first paint. */
  const painted = useDeferredValue(true, false)

  const place = placeAt(pathname, flavor)
  const open = place === 'tab' ? null : place
  const going = useGoingScreen(open)

  if (banned)
    return (
      <PartBoundary>
        <Suspense>
          <BanScreen />
        </Suspense>
      </PartBoundary>
    )
  const home = flavorHome(flavor)
  const mustEnter = !entered && place !== null && pathname !== home && !open?.screen.forAnyone
  return (
    <>
      {!open?.screen.alone && <TabShell />}
      {[mustEnter ? null : open, going].map((shown) => shown && <ScreenFrame {...shown} key={shown.key} going={shown === going} />)}
      {!place && <Navigate replace to={home} state={LED_HOME} />}
      {mustEnter && <HoldRoute home={home} />}
      {painted && (
        <Suspense>
          <Layers active={isMainPage(pathname)} />
        </Suspense>
      )}
    </>
  )
}

/** As long as `screen-goes` in the style sheet. */
const GOING_MS = 240

/** The screen that the person has just gone back from, as long as it is seen going. */
function useGoingScreen(open: OpenScreen | null): OpenScreen | null {
  const goesBack = useNavigationType() === 'POP'
  const [last, setLast] = useState<{ open: OpenScreen | null; going: OpenScreen | null }>({ open, going: null })
  if (last.open?.key !== open?.key) setLast({ open, going: goesBack && last.open?.screen.fades ? last.open : null })
  const { going } = last
  useEffect(() => {
    if (!going) return
    const timer = setTimeout(() => setLast((now) => ({ ...now, going: null })), GOING_MS)
    return () => clearTimeout(timer)
  }, [going])
  return going
}

/** Tells the back button, the crash reports and the analytics where the person is. */
function useFollowedRoute(): void {
  const { pathname, search } = useLocation()
  const type = useNavigationType()
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of the address is a step
  useEffect(() => syncBackOnNavigation(type), [type, pathname, search])
  useEffect(() => {
    noteRoute(pathname)
    trackScreen(findScreen(screens, pathname)?.screen.name ?? screenName(pathname))
  }, [pathname])
}

/** The sync fills the stores of every feature, so its code comes after the first paint. */
function useSessionSync(): void {
  useEffect(() => {
    let stop: (() => void) | undefined
    let gone = false
    void loadSync().then(({ keepSessionInSync }) => {
      if (!gone) stop = keepSessionInSync()
    })
    return () => {
      gone = true
      stop?.()
    }
  }, [])
}

async function loadSync() {
  // What it finds may have to be told.
  const [sync] = await Promise.all([patiently(() => import('./sessionSync')), patiently(loadTexts)])
  return sync
}

/** Who opens a link before they have entered is led to the way in first. Where it led them is no link, should the server move home. */
function HoldRoute({ home }: { home: string }) {
  const { pathname, search, state } = useLocation()
  const link = state === LED_HOME ? null : pathname + search
  useEffect(() => {
    if (link) usePendingActionStore.getState().park(link)
  }, [link])
  return <Navigate replace to={home} state={LED_HOME} />
}
const LED_HOME = 'led home'
