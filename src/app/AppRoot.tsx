import { Suspense, startTransition, useDeferredValue, useEffect, useState } from 'react'
import { Navigate, useLocation, useNavigationType } from 'react-router'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { useAccountStore } from '#/core/access/accountStore'
import { type Flavor, flavorHome, routeAllowed, useFlavor } from '#/core/access/flavor'
import { noteRoute } from '#/core/crash'
import { useKeyboardInsets } from '#/core/device/keyboard'
import { loadUntilSuccess } from '#/core/net/connection/retry'
import { useSessionStore } from '#/core/session/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { trackScreen } from '#/lib/analytics'
import { afterFirstContent } from '#/lib/firstContent'
import { firstPaint } from '#/lib/firstPaint'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { syncBackOnNavigation } from '#/ui/navigation/backStack'
import { useBackFallback } from '#/ui/navigation/navigation'
import { type Layer, LayerFrame, openWhen } from './frame/layer'
import { lazyComponent } from './frame/lazyComponent'
import { PartBoundary } from './frame/PartBoundary'
import { ScreenFrame } from './frame/ScreenFrame'
import { findScreen, type OpenScreen } from './frame/screen'
import { screenName } from './frame/screenName'
import { TabShell } from './frame/TabShell'
import { usePainted } from './frame/usePainted'
import { screens } from './routes'
import { hasEntered } from './session/hasEntered'
import { isMainPage, tabsFor } from './tabs'

const BanScreen = lazyComponent(async () => (await import('#/safety/standing/BanScreen')).BanScreen)
const Layers = lazyComponent(async () => (await import('./layers')).Layers)

/** Signed-out users see it first, so it doesn't wait for anything else. */
const signIn: Layer = {
  Body: lazyComponent(async () => (await import('#/account/SignInSheet')).SignInSheet, !hasEntered()),
  gates: [openWhen(useSessionStore, (session) => !hasEntered(session)), openWhen(useSignInPromptStore, ({ open }) => open)],
}

/** The full screen or tab that an address opens for this user. `null`: neither. */
function findOpenScreen(path: string, flavor: Flavor): OpenScreen | 'tab' | null {
  if (tabsFor(flavor).some((tab) => tab.path === path)) return 'tab'
  const open = findScreen(screens, path)
  // The screen's own path decides, because an address can be written in many ways, such as `/%72adar`.
  return open && routeAllowed(open.screen.path, flavor) ? open : null
}

/** The only component directly below the router: background services, access rules, and the screen of the current address. */
export function AppRoot() {
  const { pathname, search, key } = useLocation()
  const flavor = useFlavor()
  const entered = useSessionStore(hasEntered)
  /** The last address of a signed-in user. If their session ends there, the page isn't for the next user. */
  const [seen, setSeen] = useState<string | null>(null)
  if (entered && seen !== key) setSeen(key)
  const banned = useAccountStore((account) => account.banned !== null)
  useBackButtonSync()
  const painted = usePainted()
  /** If the app starts with a screen, its code loads after the frame has painted. */
  const mayLoadScreen = useDeferredValue(painted)
  const isStarted = useBackgroundStart(entered)

  const place = findOpenScreen(pathname, flavor)
  const open = place === 'tab' ? null : place
  const closing = useClosingScreen(open)

  if (banned)
    return (
      <PartBoundary>
        <BanScreen />
      </PartBoundary>
    )
  const home = flavorHome(flavor)
  /** A link that starts the app is about to open its page. */
  const isOpeningLink = new URLSearchParams(search).has('dl')
  const above = open?.parent ?? (isOpeningLink ? home : null)
  // The games may be the home page, and a link to a friend's table leads there, too.
  const isHome = pathname === home && (home === '/' || !search || isOpeningLink)
  const mustEnter = !entered && place !== null && !isHome && !open?.screen.forAnyone
  return (
    <>
      {/* Mounted at once, because a user may go back before the first screen's code has loaded. */}
      {above !== null && !mustEnter && <BackFallback key={open?.key} to={above} />}
      {!open?.screen.replacesTabs && <TabShell />}
      {/* Always mounted, so that the previous page stays visible until the screen can render. */}
      <Suspense fallback={<Opening />}>
        {mayLoadScreen &&
          [mustEnter ? null : open, closing].map(
            (shown) => shown && <ScreenFrame {...shown} key={shown.key} isClosing={shown === closing} />,
          )}
      </Suspense>
      {mayLoadScreen && <BackgroundServices />}
      {!place && <Navigate replace to={isOpeningLink ? home + search : home} state={REDIRECTED} />}
      {mustEnter && <OpenAfterSignIn home={home} isLink={key !== seen} />}
      <LayerFrame layer={signIn} active={false} closes={entered} />
      {isStarted && (
        <PartBoundary shape="nothing">
          <Layers active={isMainPage(pathname)} />
        </PartBoundary>
      )}
    </>
  )
}

function BackFallback({ to }: { to: string }) {
  useBackFallback(to)
  return null
}

/** Shows briefly while the app's first screen loads. */
const Opening = () => (
  <div className="fixed inset-0 z-50 grid place-items-center bg-bg text-ink-muted">
    <Spinner size={22} />
  </div>
)

/** Duration of `screen-closes` in the style sheet. */
const CLOSING_MS = 240

/** The screen that the user has just left by going back, until its animation ends. */
function useClosingScreen(open: OpenScreen | null): OpenScreen | null {
  const goesBack = useNavigationType() === 'POP'
  const [last, setLast] = useState<{ open: OpenScreen | null; closing: OpenScreen | null }>({ open, closing: null })
  if (last.open?.key !== open?.key) setLast({ open, closing: goesBack && last.open?.screen.fades ? last.open : null })
  const { closing } = last
  useEffect(() => {
    if (!closing) return
    const timer = setTimeout(() => setLast((now) => ({ ...now, closing: null })), CLOSING_MS)
    return () => clearTimeout(timer)
  }, [closing])
  return closing
}

/** Reports the current location to the back button. */
function useBackButtonSync(): void {
  const { pathname, search } = useLocation()
  const type = useNavigationType()
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs at every change of the address
  useEffect(() => syncBackOnNavigation(type), [type, pathname, search])
}

/** Services without output, which must not delay the first paint. */
function BackgroundServices() {
  const { pathname } = useLocation()
  useKeyboardInsets()
  useEffect(() => {
    noteRoute(pathname)
    trackScreen(findScreen(screens, pathname)?.screen.name ?? screenName(pathname))
  }, [pathname])
  return null
}

const loadSync = () => import('./session/sessionSync')

/**
 * Starts the session sync, and returns whether layers that nobody has opened may load: after the first paint, and for signed-out users
 * after the sign-in. The sync includes the code of every feature's stores, so it must not load earlier.
 */
function useBackgroundStart(entered: boolean): boolean {
  const [isStarted, setStarted] = useState(false)
  useEffect(() => {
    let isUnmounted = false
    const start = () => isUnmounted || startTransition(() => setStarted(true))
    const cancel = entered ? void firstPaint().then(start) : afterFirstContent(start)
    return () => {
      isUnmounted = true
      cancel?.()
    }
  }, [entered])
  useEffect(() => {
    if (!isStarted) return
    let stop: (() => void) | undefined
    let isUnmounted = false
    void loadUntilSuccess(loadSync).then(({ keepSessionInSync }) => {
      if (!isUnmounted) stop = keepSessionInSync()
    })
    return () => {
      isUnmounted = true
      stop?.()
    }
  }, [isStarted])
  return isStarted
}

/** A signed-out user who opens a link signs in first. The home page isn't a link, even if the server changes it meanwhile. */
function OpenAfterSignIn({ home, isLink }: { home: string; isLink: boolean }) {
  const { pathname, search, state } = useLocation()
  const link = state === REDIRECTED ? null : pathname + search
  useEffect(() => {
    if (link) usePendingActionStore.getState().park(link, isLink)
  }, [link, isLink])
  return <Navigate replace to={home} state={REDIRECTED} />
}
/** Marks addresses that the app has opened by itself. */
const REDIRECTED = 'redirected'
