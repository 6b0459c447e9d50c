import { isNative, nativePlugin } from '#/core/device/nativeShell'
import type { PluginEvents } from '#/core/device/pluginEvents'
import { loadOnce } from '#/lib/loadOnce'
import { APP_ID } from '#/updates/runningApp'

/** A push as the shell delivers it. All values in its data are strings. */
export interface PushMessage {
  id?: string
  /** Android needs it to remove the notification. */
  tag?: string
  title?: string
  body?: string
  data?: Record<string, unknown>
}

interface PushPlugin extends PluginEvents {
  checkPermissions: () => Promise<{ receive: string }>
  requestPermissions: () => Promise<{ receive: string }>
  register: () => Promise<unknown>
  /** Makes the token invalid. */
  unregister?: () => Promise<unknown>
  createChannel?: (channel: {
    id: string
    name: string
    description: string
    /** From 1, which is barely visible, to 4. */
    importance: number
    /** On the lock screen: 0 hides the text, 1 shows it. */
    visibility: number
    vibration: boolean
    lights: boolean
  }) => Promise<unknown>
  getDeliveredNotifications?: () => Promise<{ notifications: PushMessage[] }>
  removeDeliveredNotifications?: (which: { notifications: { id: string; tag: unknown }[] }) => Promise<unknown>
}

export const pushPlugin = () => nativePlugin<PushPlugin>('PushNotifications')

/** Ids of the release and the development build. No other build receives pushes. */
const PUSH_APP_IDS: readonly unknown[] = [APP_ID, `${APP_ID}.dev`]

async function findPushClient(): Promise<boolean> {
  if (!isNative) return pushPlugin() !== null
  try {
    const id = (await nativePlugin<{ getInfo: () => Promise<{ id?: string }> }>('App')?.getInfo())?.id
    if (PUSH_APP_IDS.includes(id)) return true
    console.info(`[push] not registering: ${id ?? 'unknown'} has no push client`)
  } catch {
    // then there is none
  }
  return false
}

/** Whether this build can receive pushes. */
export const hasPushClient = loadOnce(findPushClient)

/** Requests the push token from the shell, which sends it as an event. Never fails. */
export async function registerForPushes(): Promise<void> {
  try {
    if (await hasPushClient()) await pushPlugin()?.register()
  } catch {
    // the next start tries again
  }
}
