import { parseAccess, useAccessStore } from '#/core/access/accessStore'
import { parseBootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import { distributionChannel } from '#/core/device/distribution'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { setClientHeaders } from '#/core/net/request/requestHeaders'
import { getDeviceId } from '#/core/session/deviceId'
import { pause, SECOND } from '#/lib/time'
import { currentAppVersion, currentBundleId, readAppInfo } from '#/updates/runningApp'

/** A plugin of the phone may never answer. */
const PLUGIN_WAIT_MS = 3 * SECOND

/** Adds the phone and the app's version to all requests. */
export async function identifyClient(): Promise<void> {
  const identified = Promise.all([getDeviceId(), readAppInfo()]).then(([{ id }]) =>
    setClientHeaders({
      deviceId: id,
      platform: 'android',
      appVersion: currentAppVersion(),
      bundle: currentBundleId(),
      channel: distributionChannel(),
    }),
  )
  identified.catch(() => {})
  await Promise.race([identified, pause(PLUGIN_WAIT_MS)])
}

/** Loads the server's settings for this version of the app. */
export async function loadBootstrap(): Promise<void> {
  const query = new URLSearchParams({ platform: 'android', version: currentAppVersion(), channel: distributionChannel() })
  const response = await apiRequest(`/app/bootstrap?${query}`, { reads: [] })
  // An empty response would delete the stored settings.
  if (!hasFields(response)) throw new Error('the start was not answered')
  const bootstrap = parseBootstrap(response)
  useBootstrapStore.getState().set(bootstrap)
  const access = parseAccess(bootstrap.access)
  if (access) useAccessStore.getState().setPhone(access)
  void import('#/updates/stageBundle').then(({ stageBundle }) => stageBundle(bootstrap))
}
