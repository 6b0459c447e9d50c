/*
 * Ends and restarts the app on a simulated phone, and checks where the user finds themselves
 * afterwards. startOnPhone prepares the phone, and the tests then act on it through
 * window.kvShell, which emits events, records calls and tells whether the app is listening. Before
 * a test emits an event, it waits for the app's listener.
 */
import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { publishPost } from '../dev/server/routes/posts'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { SCENES } from '../src/core/rules/pictures'
import { restartApp } from './app'
import { openAsSara } from './sara'

/**
 * Returns a function, so that expect.poll can read the address again and again. Decoding makes an
 * escaped @ equal to the plain one in the expected path.
 */
const placeOf = (page: Page) => () => decodeURIComponent(new URL(page.url()).pathname)

type Changes = Parameters<typeof phonePlugins>[0]

/** Starts Sara’s app on such a phone. */
async function startOnPhone(changes: Changes) {
  const app = await openAsSara()
  // An init script runs only in pages loaded later, hence the restart below. It also runs at each
  // further restart, so the phone then gives the same answers again.
  await app.context.addInitScript(installShell, phonePlugins(changes))
  await restartApp(app.page)
  // A page opened by the launch may cover the navigation, so a hidden one counts too.
  await app.page.getByRole('navigation', { includeHidden: true }).waitFor()
  return app
}

const notification = { data: { id: '7', type: 'system.notice', params: '{"title":"x"}', link: 'kivora://settings/notifications' } }
const tap = { event: 'pushNotificationActionPerformed', data: { actionId: 'tap', notification } }

// The two links arrive differently: one as the answer to getLaunchUrl, the other as an event for a
// new listener.
test.each<[string, Changes, string]>([
  ['sign-in link', { App: { getLaunchUrl: { answer: { url: 'kivora://l/reza@example.com' } } } }, '/auth/link/reza@example.com'],
  ['tap on a notification', { PushNotifications: { addListener: { emits: [tap] } } }, '/settings/notifications'],
])('a %s that has started the app isn’t followed again after Android has ended the app', async (_, changes, place) => {
  const { page } = await startOnPhone(changes)
  await expect.poll(placeOf(page)).toBe(place)
  await page.getByRole('button', { name: /^(Stay in my account|Back)$/ }).tap()
  await expect.poll(placeOf(page)).not.toBe(place)
  await restartApp(page)
  // If the app followed it again, this page would lie above it.
  await page.waitForFunction(() => window.kvShell.listening('App', 'appUrlOpen') > 0)
  await page.evaluate(() => window.kvShell.emit('App', 'appUrlOpen', { url: 'kivora://missions' }))
  await expect.poll(placeOf(page)).toBe('/missions')
  // One step back from the missions must reach home. A link followed a second time would leave its
  // page in between.
  await page.evaluate(() => window.kvShell.emit('App', 'backButton'))
  await expect.poll(placeOf(page)).toBe('/')
})

test('a photo taken while Android has ended the app arrives in its conversation', async () => {
  const photo = { webPath: '/scenes/umbrella.webp' }
  // The user never returns from the camera to this run of the app.
  const { page, standIn, me, go } = await startOnPhone({ Camera: { getPhoto: { answer: photo, delay: 1e9 } } })
  const reza = standIn.world.addUser({ name: 'Reza' })
  const chat = chatBetween(standIn.world, me, reza)
  sendMessage(standIn, chat, reza, { text: 'Where are you?' })
  await go(`/messages/${chat.id}`)
  await page.getByRole('button', { name: 'Send a photo' }).tap()
  await page.getByRole('button', { name: 'Camera', exact: true }).tap()
  // Restarting before the camera has been called would leave no photo under way.
  await page.waitForFunction(() => window.kvShell.calls.some(({ method }) => method === 'getPhoto'))
  await restartApp(page)
  await expect.poll(placeOf(page)).toBe(`/messages/${chat.id}`)
  await page.getByRole('button', { name: 'Send again' }).waitFor()
})

test('after Android has ended the app, it opens where the user was, and they can go back', async () => {
  const { page, standIn, go } = await startOnPhone({})
  const { src } = SCENES[0]!
  const post = publishPost(standIn.world, standIn.world.addUser({ name: 'Reza' }), {
    media: [{ id: 1, kind: 'photo', src }],
    caption: 'Bridge',
  })
  await go(`/post/${post.id}`)
  await page.waitForFunction(() => window.kvShell.listening('App', 'appUrlOpen') > 0)
  await restartApp(page)
  await page.getByText('Bridge').filter({ visible: true }).first().waitFor()
  await page.evaluate(() => window.kvShell.emit('App', 'backButton'))
  // The test never opened this page itself, so the app must have supplied it as the one above the
  // post.
  await expect.poll(placeOf(page)).toBe('/explore')
})
