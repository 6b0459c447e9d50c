/*
 * Checks how a guest moves through the app: start addresses, tabs, going back, focus, sheets and
 * the edges of the screen. Every test opens an app of its own and prepares its guest before the
 * page loads. Addresses and focus are mostly polled, because a screen changes some time after the
 * tap or key. Tests that need the phone's back button or links install the shell first and then
 * emit its events.
 */
import type { Locator, Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { publishPost } from '../dev/server/routes/posts'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { asGuest, openApp, sheetsHaveGone } from './app'

/**
 * The query is included because one of the start addresses below must keep its own.
 */
const place = (page: Page) => () => {
  const { pathname, search } = new URL(page.url())
  return pathname + search
}

// Unknown paths end at home, and links of the app are translated, so chat/5 becomes /messages/5. A
// target with two leading slashes would name another host, so it ends at home too; a full web
// address isn't followed and stays in the query.
test.each([
  ['/nowhere', '/'],
  ['/radar', '/'],
  ['/?dl=kivora://chat/5', '/messages/5'],
  ['/?dl=kivora://game', '/game'],
  ['/?dl=/explore', '/explore'],
  ['/?dl=//evil.example', '/'],
  ['/?dl=https://evil.example/game', '/?dl=https://evil.example/game'],
])('%s opens %s', async (path, opened) => {
  const app = await openApp({ path, before: asGuest })
  await app.page.getByRole('navigation').waitFor()
  await expect.poll(place(app.page)).toBe(opened)
})

test('going back returns to the previous tab', async () => {
  const app = await openApp({ lang: 'fa', before: asGuest })
  const { page } = app
  const tab = (name: string) => page.getByRole('navigation').getByRole('link', { name })
  await tab('بازی').tap()
  await expect.poll(place(page)).toBe('/game')
  // Waits until the tab is marked as current, so that the next tap starts from a finished change.
  await expect.poll(() => tab('بازی').getAttribute('aria-current')).toBe('page')
  await tab('کاوش').tap()
  await expect.poll(place(page)).toBe('/explore')
  await page.goBack()
  await expect.poll(place(page)).toBe('/game')
  expect(app.errors).toEqual([])
})

test('a double tap opens a screen only once', async () => {
  const { page } = await openApp({ before: asGuest })
  const tab = page.getByRole('navigation').getByRole('link', { name: 'Play' })
  // Both clicks happen within one call in the page, which leaves the app no pause between them.
  await tab.evaluate((link: HTMLElement) => {
    link.click()
    link.click()
  })
  await expect.poll(place(page)).toBe('/game')
  // With two entries in the history, a single step back would still show the game.
  await page.goBack()
  await expect.poll(place(page)).toBe('/')
})

test('the server determines which tabs there are, and which one is home', async () => {
  const app = await openApp({ before: asGuest })
  const { page, standIn } = app
  // Shows that this tab exists at first, so its absence below is due to the changed access.
  await page.getByRole('link', { name: 'Around' }).waitFor()
  Object.assign(
    standIn.world.dataOf('bootstrap', () => ({})),
    { access: { around: 'off', social: 'off', chat: 'open' } },
  )
  standIn.world.dataOf('access', () => ({ around: 'off', social: 'off', chat: 'open' }))
  // Without the copy on the phone, the app has to rely on the server's answer after the reload.
  await page.evaluate(() => localStorage.removeItem('kv.access'))
  await page.reload()
  await expect.poll(() => page.getByRole('navigation').getByRole('link').allInnerTexts()).toEqual(['Play', 'Chats', 'Me'])
  await expect.poll(place(page)).toBe('/game')
})

test('a wide screen has a navigation rail instead of the tab bar', async () => {
  const app = await openApp({ before: asGuest, size: { width: 1280, height: 800 } })
  const { page } = app
  const rail = page.getByRole('navigation', { name: 'Main sections' })
  await rail.getByRole('link', { name: 'Play' }).click()
  await expect.poll(place(page)).toBe('/game')
  // The rail fills the whole height of the window, which is 800 pixels here.
  const { height } = (await rail.boundingBox())!
  expect(height).toBe(800)
})

test('a new screen gets the focus, even if its code loads slowly, and going back focuses the row that opened it', async () => {
  const held: Route[] = []
  let comes = false
  const { page } = await openApp({
    path: '/me',
    before: async (opened) => {
      await asGuest(opened)
      // Until comes is true, a request for the code of this screen is kept in held without an
      // answer.
      await opened.route('**/assets/SettingsHome-*.js', async (route) => (comes ? route.continue() : void held.push(route)))
    },
  })
  const focused = () => page.evaluate(() => document.activeElement?.textContent ?? '')
  await page.getByRole('button', { name: 'Settings' }).first().focus()
  await page.keyboard.press('Enter')
  // Until then, the screen has only a back button.
  await expect.poll(() => page.evaluate(() => document.activeElement?.hasAttribute('data-back'))).toBe(true)
  // The flag changes before the loop, because a request that arrives after the loop would
  // otherwise stay held.
  comes = true
  for (const route of held) await route.continue()
  await expect.poll(focused).toBe('Settings')
  const row = page
    .getByRole('link', { name: /Privacy/ })
    .or(page.getByRole('button', { name: /Privacy/ }))
    .first()
  await row.focus()
  // Remembers the text of the row before Enter leaves it, for the comparison after going back.
  const said = await focused()
  await page.keyboard.press('Enter')
  await expect.poll(focused).toBe('Privacy')
  await page.goBack()
  await expect.poll(focused).toBe(said)
})

test('with a keyboard, going back to a tab or closing the comments focuses the element that the user came from', async () => {
  const { page, standIn } = await openApp({ before: asGuest })
  const mina = standIn.world.addUser({ name: 'Mina' })
  // Noon is neither the first nor the last of the four, so a focus that merely falls on one end of
  // the list fails the test.
  for (const caption of ['Dawn', 'Noon', 'Dusk', 'Night'])
    publishPost(standIn.world, mina, { media: [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }], caption })
  await page.reload()
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent ?? '')
  // Returns what the element was called before the press, since the focus moves away with it.
  const press = async (target: Locator) => {
    await target.focus()
    const said = await focused()
    await page.keyboard.press('Enter')
    return said
  }
  await press(page.getByRole('navigation').getByRole('link', { name: 'Explore' }))
  const post = await press(page.getByRole('button', { name: /^Noon/ }))
  await expect.poll(place(page)).toMatch(/^\/post\//)
  const comment = await press(page.getByRole('button', { name: 'Comment', exact: true }).first())
  await page.getByRole('dialog', { name: 'Comments' }).waitFor()
  await page.keyboard.press('Escape')
  await expect.poll(focused).toBe(comment)
  await sheetsHaveGone(page)
  await page.goBack()
  await expect.poll(focused).toBe(post)
})

test('a link closes an open sheet, and going back from its page returns to the page below', async () => {
  const { page } = await openApp({
    before: async (opened, context) => {
      await context.addInitScript(installShell, phonePlugins())
      await asGuest(opened)
    },
  })
  await page.getByRole('button', { name: 'Filter' }).tap()
  await page.getByRole('dialog').waitFor()
  await page.evaluate(() => window.kvShell.emit('App', 'appUrlOpen', { url: 'kivora://missions' }))
  await page.getByRole('heading', { name: 'Missions' }).first().waitFor()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await page.evaluate(() => window.kvShell.emit('App', 'backButton'))
  await expect.poll(place(page)).toBe('/')
  await page.getByRole('button', { name: 'Filter' }).waitFor()
})

test('in landscape, a notch at the side covers neither a screen nor the tabs', async () => {
  const { page, context } = await openApp({ path: '/settings', before: asGuest, size: { width: 844, height: 390 } })
  const devtools = await context.newCDPSession(page)
  // Sets an inset of 47 pixels on both sides, so an element that starts at 47 or more is clear of
  // the notch.
  await devtools.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: 47, right: 47 } })
  const left = async (name: string) =>
    (await page.getByRole('button', { name }).or(page.getByRole('link', { name })).first().boundingBox())!.x
  await expect.poll(() => left('Back')).toBeGreaterThanOrEqual(47)
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect.poll(place(page)).toBe('/me')
  await expect.poll(() => left('Around')).toBeGreaterThanOrEqual(47)
})

test('if the app starts on a deeper page, going back opens the page above it, even before the code has loaded', async () => {
  const { page, context, origin } = await openApp({
    before: async (opened, own) => {
      await own.addInitScript(installShell, phonePlugins())
      await asGuest(opened)
    },
  })
  await page.getByRole('navigation').waitFor()
  // A second page in the same context shares its storage, so it starts with the same guest, but
  // with a history of its own.
  const next = await context.newPage()
  await next.addInitScript(() => {
    const root = () => document.getElementById('root')
    // Presses back as soon as the root has its first child. The observer watches the whole
    // document because the root doesn't exist yet, and it disconnects first so that back is
    // pressed only once.
    new MutationObserver((_, watch) => {
      if (!root()?.childElementCount) return
      watch.disconnect()
      window.kvShell.emit('App', 'backButton')
    }).observe(document, { childList: true, subtree: true })
  })
  await next.goto(`${origin}/settings`)
  await expect.poll(place(next)).toBe('/me')
  // On the first page of a history, back could also close the app; here it must open the page
  // above instead.
  expect(await next.evaluate(() => window.kvShell.calls.filter(({ method }) => method === 'exitApp'))).toEqual([])
})
