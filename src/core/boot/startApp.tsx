import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { BrowserRouter } from 'react-router'
import { installHardwareBack } from '#/core/device/backStack'
import { distributionChannel } from '#/core/device/distribution'
import { warmHaptics } from '#/core/device/haptics'
import { isNative } from '#/core/device/nativeShell'
import { getPerfMode, setPerfMode } from '#/core/device/perfMode'
import { watchTheme } from '#/core/device/systemBars'
import { getDeviceId } from '#/core/net/deviceId'
import { onlyShows, withoutSeat } from '#/core/net/onlyShows'
import { serverNow } from '#/core/net/serverClock'
import { LEAVING_KEY } from '#/core/net/wipe'
import { AppRoot } from '#/core/shell/AppRoot'
import { FatalBoundary } from '#/core/shell/FatalBoundary'
import { confirmBundleHealthy, guardBundleBoot, noteGoodPaint } from '#/core/updates/bundleGuard'
import { APP_BUNDLE, APP_VERSION } from '#/lib/appVersion'
import { installCrashReporter, setCrashContext } from '#/lib/crash'
import { afterFirstContent } from '#/lib/firstContent'
import { whenReturned } from '#/lib/foreground'
import { readText } from '#/lib/storedText'

declare global {
  interface Window {
    /** Left by the boot page: ends its watchdog and releases the shell's splash. */
    kvBootDone?: () => void
  }
}

/** Starts the app's services in their order, draws the root and lets the splash go. */
export function startApp(): void {
  setCrashContext({ platform: isNative ? 'android' : 'web' })
  installCrashReporter(serverNow)
  setPerfMode()
  warmHaptics()
  installHardwareBack()
  blockPinchZoom()

  setCrashContext({ version: APP_VERSION, bundle: APP_BUNDLE, channel: distributionChannel(), tier: getPerfMode() })
  void getDeviceId().then(({ id }) => setCrashContext({ deviceId: id }))
  // Whoever was leaving when the app ended is shown nothing of the account any more.
  if (readText(LEAVING_KEY)) return void goOnLeaving()
  const mayDraw = guardBundleBoot()
  keepBundleConfirmed()
  afterFirstContent(() => {
    import('#/ui/sound/engine').then(({ unlockAudio }) => unlockAudio(), console.warn)
    // It names every remote file, which is much to read.
    import('#/core/updates/assetWorker').then(({ warmAssetCache }) => warmAssetCache(), console.warn)
  })
  if (mayDraw) void mayDraw.then(draw)
  else draw()
}

async function goOnLeaving(): Promise<void> {
  const { finishLeaving } = await import('#/core/net/signOut')
  // These hold what the shell still has of the person: messages in the phone's tray, and the token by which more would come.
  await Promise.all([import('#/notifications/ownership'), import('#/notifications/registerDevice')]).catch(() => {})
  await finishLeaving()
}

/** An address that was followed from anywhere is a link like any other. Who reloads a page, or comes back to it, was there already. */
function askAboutAddress(): void {
  const [entry] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  const address = location.pathname + location.search
  if (entry?.type !== 'navigate' || (onlyShows(address) && withoutSeat(address) === address)) return
  history.replaceState(history.state, '', `/?dl=${encodeURIComponent(address)}`)
}

function draw(): void {
  askAboutAddress()
  createRoot(document.getElementById('root')!).render(
    <FatalBoundary>
      <BrowserRouter>
        <AppRoot />
        <FirstPaint />
      </BrowserRouter>
    </FatalBoundary>,
  )
  // Also where the crash screen is all there is to see.
  setTimeout(releaseSplash, 1500)
}

let released = false
function releaseSplash(): void {
  if (released) return
  released = true
  window.kvBootDone?.()
  // It reads the page's colour. Earlier, the page would be styled once more before its first picture.
  watchTheme()
}

/** Draws nothing. It is there once everything beside it is, and the frame after the next has shown that. */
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
 * A downloaded bundle that runs well says so again and again, or the shell goes back to the one before. The first time isn't at once: it may
 * freeze after its first picture.
 */
function keepBundleConfirmed(): void {
  setTimeout(confirmBundleHealthy, 4000)
  setTimeout(confirmBundleHealthy, 15_000)
  whenReturned(confirmBundleHealthy)
}

function blockPinchZoom(): void {
  for (const gesture of ['gesturestart', 'gesturechange', 'gestureend'])
    document.addEventListener(gesture, (event) => event.preventDefault(), { passive: false })
}
