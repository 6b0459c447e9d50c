import { isMap } from '#/lib/readFields'
import { remoteAssets } from '../remoteAssets'
import { type NotificationData, notificationOf } from './pushMessage'
import { type OpenWindow, worker } from './scope'
import { pruneRemote, serveRemote } from './serveRemote'

worker.addEventListener('install', (event) => event.waitUntil(worker.skipWaiting()))

worker.addEventListener('activate', (event) => {
  event.waitUntil(Promise.all([worker.clients.claim(), remoteAssets.on && pruneRemote().catch(() => {})]))
})

if (remoteAssets.on)
  worker.addEventListener('fetch', (event) => {
    const { origin, pathname } = new URL(event.request.url)
    const name = remoteAssets.files[pathname]
    if (name && event.request.method === 'GET' && origin === location.origin) event.respondWith(serveRemote(pathname, name))
  })

worker.addEventListener('push', (event) => {
  let push: unknown
  try {
    push = event.data?.json()
  } catch {
    return
  }
  if (!isMap(push)) return
  const { title, options } = notificationOf(push)
  event.waitUntil(worker.registration.showNotification(title, options))
})

async function openWindows(): Promise<OpenWindow[]> {
  const windows = await worker.clients.matchAll({ type: 'window', includeUncontrolled: true })
  return windows.filter(({ url }) => new URL(url).origin === location.origin)
}

async function openApp(action: string, data: NotificationData): Promise<void> {
  const [first] = await openWindows()
  if (!first) return void (await worker.clients.openWindow(`${location.origin}/?dl=${encodeURIComponent(data.link)}`))
  first.postMessage({ kind: 'kv:notification-click', action: action || 'open', ...data })
  await first.focus()
}

worker.addEventListener('notificationclick', (event) => {
  event.notification.close()
  event.waitUntil(openApp(event.action, event.notification.data as NotificationData))
})

async function renewSubscription(old?: PushSubscription | null): Promise<void> {
  const subscription = await worker.registration.pushManager.subscribe(old?.options ?? { userVisibleOnly: true })
  for (const window of await openWindows()) window.postMessage({ kind: 'kv:push-subscription', subscription: subscription.toJSON() })
}

worker.addEventListener('pushsubscriptionchange', (event) => event.waitUntil(renewSubscription(event.oldSubscription).catch(() => {})))
