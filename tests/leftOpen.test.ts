import { expect, test } from 'vitest'
import { actorOf } from '../dev/server/routes/notifications'
import { visit } from '../dev/server/town/bonds'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { openApp } from './app'

test('a sheet left open on a tab doesn’t affect the screen over it, and is there again afterwards', async () => {
  const { page, standIn } = await openApp({
    path: '/me',
    interrupted: true,
    before: async (opened, context) => {
      await context.addInitScript(installShell, phonePlugins())
      await opened.addInitScript(() => {
        // A reload keeps the session that the user has by then.
        if (localStorage.getItem('kv.session')) return
        localStorage.setItem('kv.session', '{"state":{"guestAt":1},"version":0}')
        localStorage.setItem('kv.quickstart', '{"state":{"dismissed":true},"version":0}')
      })
    },
  })
  const { world } = standIn
  // If the page ended before it has stored the account, it would ask whose that is.
  await page.waitForFunction(() => JSON.parse(localStorage.getItem('kv.session')!).state.userId)
  const mina = world.addUser({ name: 'Mina' })
  visit(world, mina, world.findUser(({ guest }) => guest)!)
  await page.reload()
  const toGold = page.getByRole('button', { name: /^See who they are with Gold/ })
  await page.getByRole('button', { name: /Views today/ }).tap()
  await toGold.tap()
  await page.getByRole('heading', { name: 'Gold', exact: true }).waitFor()
  const tapped = 'pushNotificationReceived'
  await page.waitForFunction((event) => window.kvShell.listening('PushNotifications', event) > 0, tapped)
  const data = { id: '7', type: 'match.new', params: JSON.stringify({ actor: actorOf(mina), matchId: 5 }), link: 'kivora://match/5' }
  await page.evaluate(([event, sent]) => window.kvShell.emit('PushNotifications', event, { id: '7', data: sent }), [tapped, data] as const)
  await page.getByRole('status').getByText('Mina').first().waitFor()

  const press = () => page.evaluate(() => window.kvShell.emit('App', 'backButton'))
  await press()
  await toGold.waitFor()
  await expect.poll(() => page.evaluate(() => document.activeElement?.getAttribute('role'))).toBe('dialog')
  await press()
  await toGold.waitFor({ state: 'hidden' })
  await page.getByRole('navigation').waitFor()
  expect(new URL(page.url()).pathname).toBe('/me')
})
