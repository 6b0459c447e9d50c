import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { nativePlugin } from '#/core/device/nativeShell'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { getDeviceId } from '#/core/session/deviceId'
import { useSessionStore } from '#/core/session/sessionStore'
import { getAccessToken } from '#/core/session/tokens'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { DAY } from '#/lib/time'
import { currentAppVersion, currentBundleId } from '#/updates/runningApp'
import { pushPlugin, registerForPushes } from './pushPlugin'

interface DeviceInfo {
  manufacturer?: string
  model?: string
  osVersion?: string
}

const TOKEN_KEY = phoneKey('kv.push.token')
/** The user and the token that the server has for this phone. */
const SENT_KEY = phoneKey('kv.push.sent')
/** When it got them. It may lose them, for example with a backup, and would never ask. */
const SENT_AT_KEY = phoneKey('kv.push.sentAt')

let pushToken = readText(TOKEN_KEY)
/** Whether the token was received during this run. The phone may issue another one at the next start. */
let isTokenFresh = false
export const hasPushToken = (): boolean => isTokenFresh && pushToken !== null
let pushRegistration: Promise<void> | null = null
/** Nobody is signed in. The next user gets a new token. */
let isForgotten = false

/** The server may never learn of a sign-out. What it still sends to the old token is lost. */
export async function forgetToken(): Promise<void> {
  if (!pushToken) return
  pushToken = null
  isForgotten = true
  writeText(TOKEN_KEY, null)
  writeText(SENT_KEY, null)
  await pushPlugin()?.unregister?.()
}

/** Whether the server sends the current user's pushes to this phone. */
export const isReachedByPushes = (): boolean => pushToken !== null && readText(SENT_KEY) === registrationMark()

const registrationMark = () => `${useSessionStore.getState().userId ?? 'guest'}:${pushToken}`

async function deviceInfo(): Promise<DeviceInfo> {
  try {
    return (await nativePlugin<{ getInfo: () => Promise<DeviceInfo> }>('Device')?.getInfo()) ?? {}
  } catch {
    return {}
  }
}

async function sendPushToken(): Promise<void> {
  if (isForgotten && (await getAccessToken())) {
    isForgotten = false
    await registerForPushes()
  }
  const mark = registrationMark()
  const isKnown = mark === readText(SENT_KEY) && elapsedSince(Number(readText(SENT_AT_KEY))) < 7 * DAY
  if (!pushToken || isKnown || !(await getAccessToken())) return
  const token = pushToken
  const [{ id }, { manufacturer, model, osVersion }] = await Promise.all([getDeviceId(), deviceInfo()])
  // Another user may have signed in, or the token may have changed.
  if (mark !== registrationMark()) return sendPushToken()
  await apiRequest('/auth/device', {
    method: 'POST',
    changes: [],
    json: {
      device_id: id,
      push_token: token,
      platform: 'android',
      os_version: osVersion?.slice(0, 24) || undefined,
      model: [manufacturer, model].filter(Boolean).join(' ').slice(0, 64) || undefined,
      app_version: currentAppVersion(),
      bundle: currentBundleId(),
      channel: 'direct',
    },
  })
  writeText(SENT_KEY, mark)
  writeText(SENT_AT_KEY, String(serverNow()))
  if (mark !== registrationMark()) await sendPushToken()
}

/** Registers this phone for pushes to the user. Fails if there is no answer. Runs one at a time, and once per user and token. */
export function registerDevice(): Promise<void> {
  pushRegistration ??= sendPushToken()
    .catch((error) => {
      if (!isRefusal(error)) throw error
    })
    .finally(() => {
      pushRegistration = null
    })
  return pushRegistration
}

function storePushToken(event: Event): void {
  const token: unknown = (event as CustomEvent).detail
  // A browser's subscription isn't a string and is ignored.
  if (typeof token !== 'string' || !token || token.length > 255) return
  pushToken = token
  isTokenFresh = true
  writeText(TOKEN_KEY, token)
  if (!readText(SENT_KEY)?.endsWith(`:${token}`)) writeText(SENT_KEY, null)
  void retryUntilSuccess(registerDevice)
}

/** Stores each push token that the phone issues. */
export const listenForPushToken = (): void => addEventListener('kv:push-token', storePushToken)
