import type { CDPSession, Page } from 'playwright'
import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { asGuest, openApp } from './app'

/** The buttons on each page that open a sheet or another layer, with the name of that layer. */
const OPENERS: Record<string, [opener: string | RegExp, layer: string | RegExp][]> = {
  '/': [[/^Search area/, 'Search area']],
  '/me': [
    [/Views today/, 'Who viewed you'],
    [/Likes/, 'Who likes you'],
    [/Friends/, 'Your friends'],
    ['Profile photo', 'Profile photo'],
    ['Invite your friends', 'Invite your friends'],
    [/^Get gems/, /gems$/],
  ],
  '/game': [
    ['Game settings', 'Game settings'],
    ['History', 'History'],
  ],
  '/explore': [['Explore settings', 'Explore settings']],
  '/wheel': [['Odds', 'Your chance of each prize']],
  '/me/badges': [['First step', 'First step']],
  '/me/gifts': [[/^My wishlist/, 'My wishlist']],
  '/settings': [[/^Account/, 'Account']],
  '/settings/wallet': [[/^Swap gems/, 'Swap gems for coins']],
  '/settings/profile': [[/^Gender/, 'Gender']],
  '/settings/support': [[/^New request/, 'New request']],
  '/game/next': [[/^Mafia/, 'Mafia']],
}

/** Taps with a given time, so that a busy machine doesn't slow down a double tap. */
async function tapAt(finger: CDPSession, x: number, y: number, at: number): Promise<void> {
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }], timestamp: at / 1000 })
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp: (at + 30) / 1000 })
}

/** Counts the taps that reach the page, whether or not they have an effect. */
const countTaps = (page: Page) =>
  page.addInitScript(() => {
    addEventListener(
      'click',
      () => document.documentElement.setAttribute('taps', String(1 + Number(document.documentElement.getAttribute('taps')))),
      {
        capture: true,
      },
    )
  })
const taps = (page: Page) => page.evaluate(() => Number(document.documentElement.getAttribute('taps')))
const shown = (page: Page) =>
  page.evaluate(() => [
    location.pathname,
    ...[...document.querySelectorAll('[role=dialog]:not([inert] *)')].map((layer) => layer.ariaLabel),
  ])

test('the second tap of a double tap does nothing in the layer that the first one has opened', { timeout: 10 * MINUTE }, async () => {
  const { page, context, origin } = await openApp({
    size: { width: 360, height: 640 },
    before: async (page) => {
      await asGuest(page)
      await countTaps(page)
    },
  })
  // The pages are rendered anew when the guest has got an account.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const finger = await context.newCDPSession(page)
  for (const [path, openers] of Object.entries(OPENERS)) {
    await page.goto(origin + path)
    for (const [name, layer] of openers) {
      const opener = page.getByRole('button', { name }).first()
      await opener.tap({ trial: true })
      const { x, y, width, height } = (await opener.boundingBox())!
      const [place, before, at] = [[x + width / 2, y + height / 2] as const, await taps(page), Date.now()]
      await tapAt(finger, ...place, at)
      await page.getByRole('dialog', { name: layer }).waitFor()
      const once = await shown(page)
      await tapAt(finger, ...place, at + 150)
      await expect.poll(() => taps(page), { message: `${path} ${name}` }).toBe(before + 2)
      expect(await shown(page), `${path} ${name}`).toEqual(once)
      await page.keyboard.press('Escape')
      await page.getByRole('dialog').waitFor({ state: 'detached' })
    }
  }
})
