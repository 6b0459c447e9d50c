import { chromium } from 'playwright-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { findChromium } from '../scripts/chromium.mjs'
import { asGuest, serveApp } from './app'

vi.setConfig({ testTimeout: 60_000 })

test('a push while the app is closed shows, and its tap opens what it is about', async () => {
  const { origin, stop } = await serveApp()
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] })
  onTestFinished(async () => {
    await browser.close()
    await stop()
  })
  const context = await browser.newContext({ permissions: ['notifications'], locale: 'en-GB' })
  const app = await context.newPage()
  await asGuest(app)
  await app.goto(origin)
  await app.evaluate(() => navigator.serviceWorker.ready.then(() => {}))

  // Another site's page holds the browser open.
  const elsewhere = await context.newPage()
  await app.close()
  const devtools = await context.newCDPSession(elsewhere)
  const registered = new Promise<string>((resolve) => {
    devtools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      const own = registrations.find(({ scopeURL }) => scopeURL.startsWith(origin))
      if (own) resolve(own.registrationId)
    })
  })
  await devtools.send('ServiceWorker.enable')
  const registrationId = await registered
  const data = JSON.stringify({ title: 'Support', type: 'system.notice', link: 'kivora://settings/notifications' })

  const [worker] = context.serviceWorkers()
  const shown = () =>
    worker!.evaluate(async () => {
      const { registration } = self as unknown as { registration: ServiceWorkerRegistration }
      return (await registration.getNotifications()).map(({ title }) => title)
    })
  // The browser drops one that comes before the worker has settled.
  await expect
    .poll(async () => {
      await devtools.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data })
      return shown()
    })
    .toEqual(['Support'])

  const opened = await worker!.evaluate(async () => {
    const scope = self as unknown as {
      registration: ServiceWorkerRegistration
      clients: { openWindow: (url: string) => Promise<unknown> }
      NotificationEvent: new (type: string, init: object) => Event
    }
    const [notification] = await scope.registration.getNotifications()
    // Only a finger's tap may open a window.
    return new Promise<string>((resolve) => {
      scope.clients.openWindow = async (url) => resolve(url)
      dispatchEvent(new scope.NotificationEvent('notificationclick', { notification, action: '' }))
    })
  })
  const next = await context.newPage()
  await asGuest(next)
  await next.goto(opened)
  await next.getByRole('switch', { name: /Quiet hours|ساعت‌های سکوت/ }).waitFor()
})
