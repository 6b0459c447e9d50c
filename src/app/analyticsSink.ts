/*
 * Connects the app's analytics calls to the native Firebase plugin. Installing it first registers
 * properties common to all events, then looks for the plugin; without one, a null sink is set and
 * nothing else happens. With one, it sends the user properties, follows the wallet and bootstrap
 * stores for later changes, and finally sets the sink that turns each event into a plugin call.
 * Neither subscription is ever ended, so installing twice would double them.
 */
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { APP_BUNDLE, APP_VERSION } from '#/core/build/appVersion'
import { distributionChannel } from '#/core/device/distribution'
import { nativePlugin } from '#/core/device/nativeShell'
import { getPerfMode } from '#/core/device/perfMode'
import { getLocale } from '#/core/i18n/locale'
import { setAnalyticsEnabled, setAnalyticsProps, setAnalyticsSink } from '#/lib/analytics'
import { useWalletStore } from '#/rewards/walletStore'

/**
 * Longer names are dropped, while longer texts and property values are cut to the limit.
 */
const MAX_PARAMETERS = 25
const MAX_NAME = 40
const MAX_TEXT = 100
const MAX_PROPERTY = 36

interface AnalyticsPlugin {
  setUserProperty: (property: { key: string; value: string }) => Promise<void>
  setEnabled: (on: { enabled: boolean }) => Promise<void>
  setCurrentScreen: (screen: { screenName: string }) => Promise<void>
  logEvent: (event: { name: string; params: Record<string, unknown> }) => Promise<void>
}

/**
 * Filtering comes before the slice, so null values and overlong names don't use up any of the 25
 * places. With 30 parameters of which 6 are null, the other 24 all remain.
 */
export function sanitizeAnalyticsParams(parameters: Record<string, unknown>): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(parameters)
      .filter(([name, value]) => value != null && name.length <= MAX_NAME)
      .slice(0, MAX_PARAMETERS)
      .map(([name, value]) => [name, typeof value === 'string' ? value.slice(0, MAX_TEXT) : value]),
  )
}

/** Sends the app's events to the shell's analytics plugin, or drops them without one. */
export function installAnalyticsSink(): void {
  const context = { version: APP_VERSION, bundle: APP_BUNDLE, channel: distributionChannel(), tier: getPerfMode() }
  const locale = getLocale()
  setAnalyticsProps({ ...context, locale })
  const plugin = nativePlugin<AnalyticsPlugin>('FirebaseAnalytics')
  if (!plugin) {
    setAnalyticsSink(null)
    return
  }

  // Calls are not awaited, and a rejected one is swallowed so that it doesn't surface as an
  // unhandled rejection. The optional calls also accept a method that returns no promise.
  const ignoreFailure = (call: Promise<unknown> | undefined) => void call?.catch?.(() => {})
  const setUserProperty = (key: string, value: string) =>
    ignoreFailure(plugin.setUserProperty({ key, value: value.slice(0, MAX_PROPERTY) }))
  setUserProperty('app_gen', 'v2')
  setUserProperty('perf_tier', context.tier)
  setUserProperty('locale', locale)
  setUserProperty('channel', context.channel || 'web')
  setUserProperty('gold', useWalletStore.getState().gold ? 'yes' : 'no')
  // The store reports every change of the wallet, so the comparison keeps unrelated changes from
  // being sent.
  useWalletStore.subscribe(({ gold }, before) => {
    if (gold !== before.gold) setUserProperty('gold', gold ? 'yes' : 'no')
  })

  // Only an explicit `false` turns analytics off. While the bootstrap data or the lever is
  // missing, it counts as on.
  const isOn = () => useBootstrapStore.getState().data?.levers?.['analytics.firebase'] !== false
  // `null` equals neither answer, so the first `updateEnabled` always reaches the plugin. Later
  // calls pass only when the answer has changed.
  let on: boolean | null = null
  const updateEnabled = () => {
    if (on === isOn()) return
    on = isOn()
    setAnalyticsEnabled(on)
    ignoreFailure(plugin.setEnabled({ enabled: on }))
  }
  updateEnabled()
  useBootstrapStore.subscribe(updateEnabled)

  setAnalyticsSink((name, parameters) => {
    // Screen views have their own plugin method, which takes just the name, so their other
    // parameters aren't sent. Without a text in `screen`, they go out as an ordinary event.
    if (name === 'screen_view' && typeof parameters.screen === 'string')
      ignoreFailure(plugin.setCurrentScreen({ screenName: parameters.screen }))
    else ignoreFailure(plugin.logEvent({ name, params: sanitizeAnalyticsParams(parameters) }))
  })
}
