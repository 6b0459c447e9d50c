import { isNative } from '#/core/device/nativeShell'
import { routeForLink, safeRoute } from '#/core/links/deepLinks'
import { trackEvent } from '#/lib/analytics'
import { loadOnce } from '#/lib/loadOnce'
import { fieldsOf, textOf } from '#/lib/readFields'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { destinationOf, openDestination } from './destination'
import { parsePushNotification } from './parsePushNotification'
import { tapEventData } from './registry'

export const webPushSupported = (): boolean =>
  !isNative &&
  typeof navigator !== 'undefined' &&
  'serviceWorker' in navigator &&
  'PushManager' in globalThis &&
  'Notification' in globalThis

const register = loadOnce(() => navigator.serviceWorker.register('/sw.js', { scope: '/' }))

/** The app's only service worker, which shows pushes while no page is open. Null if there is none. */
export const registerServiceWorker = async (): Promise<ServiceWorkerRegistration | null> =>
  webPushSupported() ? register().catch(() => null) : null

async function openTappedNotification(message: Record<string, unknown>): Promise<void> {
  const { link, type, params } = message
  const isStillHere = guardNavigation()
  trackEvent('notification_open', { ...tapEventData(message), surface: 'web' })
  const item = parsePushNotification({ data: { type, params: textOf(params) ?? undefined } })
  const route = item ? await destinationOf(item, textOf(link) ?? '') : routeForLink(textOf(link) ?? '')
  // The worker may also send a plain path.
  if (isStillHere()) openDestination(item, route ?? safeRoute(link))
}

/** Listens for taps on notifications while a page is open. Returns a function that stops this. */
export function listenServiceWorker(): () => void {
  if (!webPushSupported()) return () => {}
  const onMessage = ({ data }: MessageEvent) => {
    const message = fieldsOf(data)
    if (message.kind === 'kv:push-subscription')
      dispatchEvent(new CustomEvent('kv:push-token', { detail: { kind: 'web', subscription: message.subscription } }))
    else if (message.kind === 'kv:notification-click') void openTappedNotification(message)
  }
  navigator.serviceWorker.addEventListener('message', onMessage)
  return () => navigator.serviceWorker.removeEventListener('message', onMessage)
}
