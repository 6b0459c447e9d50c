import { nativePlugin } from '#/core/device/nativeShell'
import { anyReply, apiRequest, newDeed } from '#/core/net/apiClient'
import { getDeviceId } from '#/core/net/deviceId'
import { useSessionStore } from '#/core/net/sessionStore'
import { onSignOut } from '#/core/net/signOut'
import { getAccessToken, useTokenStore } from '#/core/net/tokens'
import { currentAppVersion, currentBundleId } from '#/core/updates/runningApp'
import { phoneText } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'
import { pushPlugin, registerForPushes } from './pushPlugin'

interface DeviceInfo {
  manufacturer?: string
  model?: string
  osVersion?: string
}

const TOKEN_KEY = phoneText('kv.push.token')
/** Whom the server knows this phone as: the person, and the token. */
const SENT_KEY = phoneText('kv.push.sent')

let pushToken = readText(TOKEN_KEY)
/** In this run: the phone may give another one at the next start. */
let isTokenFresh = false
export const hasPushToken = (): boolean => isTokenFresh && pushToken !== null
let pushRegistration: Promise<void> | null = null
/** Nobody is in: the next person gets a token of their own. */
let isForgotten = false

/** The server may never hear that somebody has left. What it still sends to the old token reaches nothing. */
async function forgetToken(): Promise<void> {
  if (!pushToken) return
  pushToken = null
  isForgotten = true
  writeText(TOKEN_KEY, null)
  writeText(SENT_KEY, null)
  await pushPlugin()?.unregister?.()
}
onSignOut(forgetToken)
useTokenStore.subscribe(({ has }, before) => {
  if (before.has && !has) forgetToken().catch(() => {})
})

/** Whether the server sends this person's pushes to this phone. */
export const isReachedByPushes = (): boolean => pushToken !== null && readText(SENT_KEY) === markNow()

const markNow = () => `${useSessionStore.getState().userId ?? 'guest'}:${pushToken}`

async function deviceInfo(): Promise<DeviceInfo> {
  try {
    return (await nativePlugin<{ getInfo: () => Promise<DeviceInfo> }>('Device')?.getInfo()) ?? {}
  } catch {
    return {}
  }
}

async function register(): Promise<void> {
  if (isForgotten && (await getAccessToken())) {
    isForgotten = false
    await registerForPushes()
  }
  const mark = markNow()
  if (!pushToken || mark === readText(SENT_KEY) || !(await getAccessToken())) return
  const token = pushToken
  const [{ id }, { manufacturer, model, osVersion }] = await Promise.all([getDeviceId(), deviceInfo()])
  // Somebody else may have come in, or another token.
  if (mark !== markNow()) return register()
  await apiRequest('/auth/device', {
    method: 'POST',
    once: newDeed(),
    isAnswer: anyReply,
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
  if (mark !== markNow()) await register()
}

/** Lets the server reach this person on this phone. Never fails; one at a time, and once for each person and token. */
export function registerDevice(): Promise<void> {
  pushRegistration ??= register()
    .catch(() => {})
    .finally(() => {
      pushRegistration = null
    })
  return pushRegistration
}

let listening = false

/** Keeps the push token that the phone gives. A browser's subscription, which is no text, isn't one. */
export function listenForPushToken(): void {
  if (listening) return
  listening = true
  addEventListener('kv:push-token', (event) => {
    const token: unknown = (event as CustomEvent).detail
    if (typeof token !== 'string' || !token || token.length > 255) return
    pushToken = token
    isTokenFresh = true
    writeText(TOKEN_KEY, token)
    if (!readText(SENT_KEY)?.endsWith(`:${token}`)) writeText(SENT_KEY, null)
    void registerDevice()
  })
}
