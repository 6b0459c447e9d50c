import { chromium } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { actorOf, notifyUser } from '../dev/server/routes/notifications'
import { commentOn, publishPost } from '../dev/server/routes/posts'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { findChromium } from '../scripts/chromium.mjs'
import { SCENES } from '../src/core/rules/pictures'
import { asGuest, keepTouching, openApp, serveApp, waitsInstead } from './app'

test('a push notification appears while the app is closed, and a tap opens what it is about', async () => {
  const { origin, stop } = await serveApp()
  const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] })
  onTestFinished(async () => {
    await browser.close()
    await stop()
  })
  const context = await browser.newContext({ permissions: ['notifications'], locale: 'en-GB' })
  await keepTouching(context)
  const app = await context.newPage()
  await asGuest(app)
  await app.goto(origin)
  await app.evaluate(() => navigator.serviceWorker.ready.then(() => {}))

  // A page of another site keeps the browser open.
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
  // The browser drops a message that arrives before the service worker is ready.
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
    // Only a real tap may open a window.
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

test('a tap on a notification opens exactly its person, post or conversation', async () => {
  const { page, standIn, origin } = await openApp({
    before: async (opened) => {
      await asGuest(opened)
      // After a longer wait for a conversation, the app opens the list instead.
      await waitsInstead(opened, 3000)
    },
  })
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const sara = world.addUser({ name: 'Sara', username: 'sara' })
  const { src, hash, width, height } = SCENES[0]!
  const post = publishPost(world, me, { media: [{ id: 1, kind: 'photo', src, blur: hash, w: width, h: height }], caption: 'My street' })
  commentOn(standIn, post, sara, 'What a light!')
  const chat = chatBetween(world, me, sara)
  sendMessage(standIn, chat, sara, { text: 'Good morning' })
  const actor = actorOf(sara)

  for (const [type, params, place, shown] of [
    // The id of a match isn't the id of a conversation.
    ['match.new', { matchId: 5 }, `/messages/${chat.id}`, 'Good morning'],
    ['people.like', {}, `/u/${sara.id}`, 'Sara'],
    ['comment.reply', { postId: post.id, preview: '' }, `/post/${post.id}`, 'What a light!'],
  ] as const) {
    world.dropBag('notifications')
    notifyUser(standIn, me, type, { actor, ...params })
    await page.goto(`${origin}/notifications`)
    await page.getByRole('article').getByRole('button', { name: 'Sara' }).tap()
    await page.waitForURL((url) => url.pathname === place)
    await page.getByText(shown).filter({ visible: true }).first().waitFor()
  }
})

test('a tap that starts the app opens exactly the reply, however far down it is', async () => {
  const { page, standIn, origin } = await openApp({
    before: async (page, context) => {
      await context.addInitScript(installShell, phonePlugins())
      await asGuest(page)
    },
  })
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const sara = world.addUser({ name: 'Sara' })
  const post = publishPost(world, sara, { media: [{ id: 1, kind: 'photo', src: SCENES[0]!.src }], caption: 'Bridge' })
  const question = commentOn(standIn, post, me, 'Who knows this place?')
  commentOn(standIn, post, sara, 'I was born there', question)
  for (let k = 0; k < 60; k++) commentOn(standIn, post, sara, `Lovely ${k}`)

  await page.goto(origin)
  const tapped = 'pushNotificationActionPerformed'
  await page.waitForFunction((event) => window.kvShell.listening('PushNotifications', event) > 0, tapped)
  const params = JSON.stringify({ actor: actorOf(sara), postId: post.id, commentId: question.id })
  await page.evaluate(([event, data]) => window.kvShell.emit('PushNotifications', event, { actionId: 'tap', notification: { data } }), [
    tapped,
    { id: '7', type: 'comment.reply', params, link: `kivora://post/${post.id}/comments` },
  ] as const)
  await page.getByText('I was born there').waitFor()
  await expect
    .poll(() => page.getByText('I was born there').evaluate((line) => line.getBoundingClientRect().bottom < innerHeight))
    .toBe(true)
})

test('a tap on a notification about something deleted says so, and the user can go back', async () => {
  const { page, standIn, origin } = await openApp({ before: asGuest })
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const actor = actorOf(world.addUser({ name: 'Sara' }))
  for (const [type, params, said] of [
    ['comment.reply', { postId: 987_654, preview: '' }, 'This post is no longer available'],
    ['message.new', { threadId: 987_654, preview: '', count: 1 }, 'This chat is no longer available'],
  ] as const) {
    world.dropBag('notifications')
    notifyUser(standIn, me, type, { actor, ...params })
    await page.goto(`${origin}/notifications`)
    await page.getByRole('article').getByRole('button', { name: 'Sara' }).tap()
    await page.getByText(said).waitFor()
    await page.getByRole('button', { name: 'Back' }).last().tap()
    await page.waitForURL((url) => url.pathname === '/notifications')
  }
})
