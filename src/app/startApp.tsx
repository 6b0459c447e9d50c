import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { AppRoot } from '#/app/AppRoot'
import { FatalBoundary } from '#/app/frame/FatalBoundary'
import { reopenLastPlace } from '#/app/links/lastPlace'
import { isTab } from '#/app/tabs'
import { useAccountStore } from '#/core/access/accountStore'
import { APP_BUNDLE, APP_VERSION } from '#/core/build/appVersion'
import { serverNow } from '#/core/clock/serverClock'
import { installCrashReporter, setCrashContext } from '#/core/crash'
import { distributionChannel } from '#/core/device/distribution'
import { warmHaptics } from '#/core/device/haptics'
import { onReducedMotion } from '#/core/device/mediaQueries'
import { isNative } from '#/core/device/nativeShell'
import { getPerfMode, setPerfMode } from '#/core/device/perfMode'
import { watchTheme } from '#/core/device/systemBars'
import { isReadOnlyLink, withoutSeat } from '#/core/links/isReadOnlyLink'
import { getDeviceId } from '#/core/session/deviceId'
import { hasSession } from '#/core/session/tokens'
import { LEAVING_KEY } from '#/core/session/wipe'
import { readText } from '#/core/storage/storedText'
import { afterFirstContent } from '#/lib/firstContent'
import { onForeground } from '#/lib/foreground'
import { installHardwareBack } from '#/ui/navigation/backStack'
import { ScreenRouter } from '#/ui/navigation/ScreenRouter'
import { confirmBundleHealthy, guardBundleBoot, noteGoodPaint } from '#/updates/bundleGuard'

declare global {
  interface Window {
    /** Set by the boot page: stops its watchdog and hides the shell's splash screen. */
    kvBootDone?: () => void
  }
}

/** Starts the app's services in order, renders the root and hides the splash screen. */
export function startApp(): void {
  setCrashContext({ platform: isNative ? 'android' : 'web' })
  installCrashReporter(serverNow)
  setPerfMode()
  // Without a choice by the user, the mode depends on this setting of the phone.
  onReducedMotion(() => setPerfMode())
  // Android enlarges texts for users who have set larger letters, but not `rem`.
  document.documentElement.style.fontSize = getComputedStyle(document.documentElement).fontSize
  warmHaptics()
  installHardwareBack()
  blockPinchZoom()

  setCrashContext({ version: APP_VERSION, bundle: APP_BUNDLE, channel: distributionChannel(), tier: getPerfMode() })
  void getDeviceId().then(({ id }) => setCrashContext({ deviceId: id }))
  // If the app ended during a sign-out, nothing of the account is shown any more.
  if (readText(LEAVING_KEY)) return void resumeSignOut()
  const mayDraw = guardBundleBoot()
  keepBundleConfirmed()
  afterFirstContent(() => {
    import('#/core/sound/engine').then(({ unlockAudio }) => unlockAudio(), console.warn)
    // Loaded later, because the list of all remote files is long.
    import('#/updates/assetWorker').then(({ warmAssetCache }) => warmAssetCache(), console.warn)
  })
  if (mayDraw) void mayDraw.then(renderApp)
  else renderApp()
}

async function resumeSignOut(): Promise<void> {
  const { finishSignOut } = await import('#/core/session/signOut')
  await import('#/notifications/forgetPushes').then(({ forgetPushes }) => forgetPushes()).catch(() => {})
  await finishSignOut()
}

/** An address that was opened from outside is treated like any link. Reloading or returning to a page isn't. */
function askAboutStartLink(): void {
  const [entry] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  const address = location.pathname + location.search
  if (entry?.type !== 'navigate' || (isReadOnlyLink(address) && withoutSeat(address) === address)) return
  history.replaceState(history.state, '', `/?dl=${encodeURIComponent(address)}`)
}

/** Without a session, only the next sign-in tells whether a ban still applies. */
function dropOldBan(): void {
  const { banned, setBanned } = useAccountStore.getState()
  if (banned && !hasSession()) setBanned(null)
}

function renderApp(): void {
  reopenLastPlace()
  askAboutStartLink()
  dropOldBan()
  createRoot(document.getElementById('root')!).render(
    <FatalBoundary>
      <ScreenRouter opensAtOnce={isTab}>
        <AppRoot />
        <FirstPaint />
      </ScreenRouter>
    </FatalBoundary>,
  )
  // Also hides it if only the crash screen is shown.
  setTimeout(releaseSplash, 1500)
}

let released = false
function releaseSplash(): void {
  if (released) return
  released = true
  window.kvBootDone?.()
  // Runs late because it reads the page's colour, which would recalculate the styles before the first paint.
  watchTheme()
}

/** Renders nothing. It mounts together with its siblings, and two frames later they are painted. */
function FirstPaint() {
  useEffect(() => {
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        releaseSplash()
        noteGoodPaint()
      }),
    )
  }, [])
  return null
}

/**
 * Repeatedly confirms that a downloaded bundle works; otherwise the shell restores the previous one. The first confirmation is delayed,
 * because the bundle may freeze after its first paint.
 */
function keepBundleConfirmed(): void {
  setTimeout(confirmBundleHealthy, 4000)
  setTimeout(confirmBundleHealthy, 15_000)
  onForeground(confirmBundleHealthy)
}

function blockPinchZoom(): void {
  for (const gesture of ['gesturestart', 'gesturechange', 'gestureend'])
    document.addEventListener(gesture, (event) => event.preventDefault(), { passive: false })
}
