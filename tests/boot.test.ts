import { expect, test } from 'vitest'
import { asGuest, openApp } from './app'

const started = { timeout: 15_000 }

test.each([
  ['nothing stored: the page’s own language, for good', null, 'en', 'light', 'en'],
  ['another language', '{"state":{"locale":"xx","theme":"dark"},"version":2}', 'en', 'dark', 'en'],
  ['Persian, dark', '{"state":{"locale":"fa","theme":"dark"},"version":2}', 'fa', 'dark', 'fa'],
  ['the system’s theme', '{"state":{"locale":"fa","theme":"system"},"version":2}', 'fa', 'dark', 'fa'],
  ['a damaged entry', '{', 'en', 'light', undefined],
])('the first paint with %s', async (_, entry, lang, theme, kept) => {
  // Without the app's script the page alone decides what is seen.
  const app = await openApp({
    before: async (page) => {
      await page.emulateMedia({ colorScheme: 'dark' })
      await page.route('**/assets/*.js', (route) => route.abort())
      await page.addInitScript((stored) => {
        if (stored) localStorage.setItem('kv.settings', stored)
        else localStorage.removeItem('kv.settings')
      }, entry)
    },
  })
  const { page } = app
  const root = page.locator('html')
  expect(await root.getAttribute('data-theme')).toBe(theme)
  expect([await root.getAttribute('lang'), await root.getAttribute('dir')]).toEqual([lang, lang === 'fa' ? 'rtl' : 'ltr'])
  const stored = await page.evaluate(() => localStorage.getItem('kv.settings'))
  if (kept) expect(JSON.parse(stored!).state.locale).toBe(kept)
})

test('a script that does not load shows the panel, and the next start reports it', async () => {
  const app = await openApp({ lang: 'fa', before: (page) => page.route('**/assets/index-*.js', (route) => route.abort()) })
  const { page, standIn } = app
  await page.getByRole('alert').getByText('کیورا باز نشد').waitFor()
  await page.unroute('**/assets/index-*.js')
  await page.getByRole('button', { name: 'دوباره' }).click()
  await page.getByRole('navigation').waitFor(started)
  await expect
    .poll(() => standIn.world.bag<{ kind: string; message: string }[]>('crashes', () => []))
    .toMatchObject([{ kind: 'boot', message: expect.stringMatching(/^script index-.+\.js$/) }])
})

test('without storage the app starts all the same', async () => {
  const app = await openApp({
    before: (page) =>
      page.addInitScript(() => {
        Object.defineProperty(window, 'localStorage', {
          get() {
            throw new DOMException('denied', 'SecurityError')
          },
        })
      }),
  })
  await app.page.getByRole('navigation').waitFor(started)
  expect(app.errors).toEqual([])
})

test('a start without a network catches up when it returns', async () => {
  const app = await openApp({
    before: async (page) => {
      await page.route('**/v1/**', (route) => route.abort())
      await asGuest(page)
    },
  })
  const { page, standIn } = app
  await page.getByRole('navigation').waitFor(started)
  await page.unroute('**/v1/**')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(() => standIn.calls.map(({ path }) => path)).toContain('/me')
  await expect.poll(() => page.evaluate(() => JSON.parse(localStorage.getItem('kv.wallet') ?? '{}').state?.coins)).toBe(1240)
})

test('a banned account sees the ban and nothing else, until the server takes it back', async () => {
  const app = await openApp({ before: asGuest })
  const { page, standIn } = app
  await page.getByRole('navigation').waitFor(started)
  const ban = { error: 'banned', at: Date.now(), reason: 'spam', until: null, appeal_token: 'appeal' }
  await expect.poll(() => standIn.calls.filter(({ path }) => path === '/me').length).toBe(1)

  standIn.trouble({ on: 'GET /me', status: 401, body: ban })
  await page.reload()
  await page.getByRole('heading', { name: 'Your account is closed' }).waitFor(started)
  expect(await page.getByRole('navigation').count()).toBe(0)

  await page.reload()
  await page.getByRole('navigation').waitFor(started)
})
