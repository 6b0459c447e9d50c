/*
 * Starts the app under bad conditions, such as damaged storage, missing scripts, a dead network, a
 * ban or a bundle that freezes, and checks that the user still gets a usable screen or an
 * explanation. Most of the faults are set up in the `before` hook of `openApp`, so that they are
 * in place for the first load. Where recovery matters, the test then removes the fault and checks
 * that the app continues. Helpers such as `answers` and `stores` return functions of a page, so
 * that a table row can carry its own fault.
 */
import type { BrowserContext, Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { asGuest, openApp } from './app'

// After its title, a row holds the stored entry, the expected `lang` and `data-theme`, and the
// locale that must be stored afterwards. In the second row the unknown locale `xx` gives `en` in
// both places, while the dark theme of the same entry is kept.
test.each([
  ['nothing stored: the page’s own language is used and stored', null, 'en', 'light', 'en'],
  ['another language', '{"state":{"locale":"xx","theme":"dark"},"version":2}', 'en', 'dark', 'en'],
  ['Persian, dark', '{"state":{"locale":"fa","theme":"dark"},"version":2}', 'fa', 'dark', 'fa'],
  ['the system’s theme', '{"state":{"locale":"fa","theme":"system"},"version":2}', 'fa', 'dark', 'fa'],
  ['a damaged entry', '{', 'en', 'light', undefined],
])('the first paint with %s', async (_, entry, lang, theme, kept) => {
  // Without the app's script, only the page itself determines the look.
  const app = await openApp({
    before: async (page) => {
      // The system is dark in all rows. So 'light' in the first and last row can't come from the
      // system, and the stored theme 'system' must lead to 'dark'.
      await page.emulateMedia({ colorScheme: 'dark' })
      await page.route('**/assets/*.js', (route) => route.abort())
      // The function runs in the browser, where it can't see the variables of the test, so the
      // entry is handed over as an argument.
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
  // The row with the damaged entry expects no locale, so what is stored there isn't checked.
  if (kept) expect(JSON.parse(stored!).state.locale).toBe(kept)
})

test('if a script doesn’t load, the error panel appears, and the next start reports it', async () => {
  const app = await openApp({ lang: 'fa', before: (page) => page.route('**/assets/index-*.js', (route) => route.abort()) })
  const { page, standIn } = app
  await page.getByRole('alert').getByText('کیورا باز نشد').waitFor()
  // The block must end before the tap, or the new start would lose the script again and couldn't
  // send its report.
  await page.unroute('**/assets/index-*.js')
  await page.getByRole('button', { name: 'دوباره' }).click()
  await page.getByRole('dialog').waitFor()
  await expect
    .poll(() => standIn.world.dataOf<{ kind: string; message: string }[]>('crashes', () => []))
    .toMatchObject([{ kind: 'boot', message: expect.stringMatching(/^script index-.+\.js$/) }])
})

test('the app starts without storage', async () => {
  const app = await openApp({
    before: (page) =>
      page.addInitScript(() => {
        // A getter that throws makes even the mention of `localStorage` fail, as in a browser that
        // denies storage. A `setItem` that throws would be a milder case.
        Object.defineProperty(window, 'localStorage', {
          get() {
            throw new DOMException('denied', 'SecurityError')
          },
        })
      }),
  })
  await app.page.getByRole('dialog').waitFor()
  expect(app.errors).toEqual([])
})

test.each([
  ['any response has arrived', /\/v1\//, 1],
  // A file that doesn't load is requested three times.
  ['the code for the requests has loaded', /\/assets\/sessionSync-/, 3],
])('if the network fails before %s, the app catches up when it returns', async (_, missing, times) => {
  let lost = 0
  const app = await openApp({
    before: async (page) => {
      await page.route(missing, (route) => route.abort())
      // The page knows about the failure and waits for the connection.
      page.on('requestfailed', (request) => missing.test(request.url()) && lost++)
      await asGuest(page)
    },
  })
  const { page, standIn } = app
  await page.getByRole('navigation').waitFor()
  // The route stays blocked until the expected failures are counted. If it were opened earlier, a
  // repeated request could succeed by itself, and the `online` event would prove nothing.
  await expect.poll(() => lost).toBeGreaterThanOrEqual(times)
  await page.unroute(missing)
  // The browser itself was never offline, so it doesn't send this event when the route is opened.
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(() => standIn.calls.map(({ path }) => path)).toContain('/me')
  await expect.poll(() => page.evaluate(() => JSON.parse(localStorage.getItem('kv.wallet') ?? '{}').state?.coins)).toBe(1240)
})

test('a banned account sees only the ban, until the server lifts it', async () => {
  const app = await openApp({ before: asGuest })
  const { page, standIn, origin } = app
  await page.getByRole('navigation').waitFor()
  const ban = { error: 'banned', at: Date.now(), reason: 'spam', until: null, appeal_token: 'appeal' }
  await expect.poll(() => standIn.calls.map(({ path }) => path)).toContain('/me')

  // Only the next start gets this response, not the current one.
  await page.goto('about:blank')
  // 999 is just more than the requests of this start, so that none gets a normal answer before
  // `endTroubles`.
  standIn.trouble({ status: 401, body: ban, times: 999 })
  await page.goto(origin)
  await page.getByRole('heading', { name: 'Your account is closed' }).waitFor()
  expect(await page.getByRole('navigation').count()).toBe(0)

  standIn.endTroubles()
  await page.reload()
  await page.getByRole('navigation').waitFor()
})

const answers = (status: number) => (page: Page) => page.route('**/v1/**', (route) => route.fulfill({ status, json: { error: 'server' } }))
const stores = (entries: Record<string, unknown>) => (page: Page) =>
  page.addInitScript((given) => {
    // Strings are stored as they are. `JSON.stringify` would turn the damaged `{"state":` into a
    // valid JSON string, and the case would be lost.
    for (const [name, entry] of Object.entries(given)) localStorage.setItem(name, typeof entry === 'string' ? entry : JSON.stringify(entry))
  }, entries)
const fillsStorage = (page: Page) =>
  page.addInitScript(() => {
    // Fills the storage with ever smaller entries, from 1048576 characters down to 1. The inner
    // loop ends only when `setItem` throws, then the size is halved. With room for 3 million
    // characters, two entries of 1048576 fit, then one of 524288, one of 262144 and so on, until
    // hardly a character is free.
    for (let size = 2 ** 20; size; size >>= 1)
      try {
        for (let k = 0; ; k++) localStorage.setItem(`other.${size}.${k}`, 'x'.repeat(size))
      } catch {
        // there is no space left for this size
      }
  })
const KEPT = ['wallet', 'profile', 'account', 'access', 'bootstrap', 'unread', 'counts', 'marks']
const inAll = (entry: unknown) => stores(Object.fromEntries(KEPT.map((name) => [`kv.${name}`, entry])))

test.each<[string, (page: Page) => Promise<unknown>]>([
  ['the server is down', answers(503)],
  [
    'a network filter responds with a web page',
    (page) => page.route('**/v1/**', (route) => route.fulfill({ body: '<html>Pay first</html>' })),
  ],
  ['there is no network', (page) => page.route('**/v1/**', (route) => route.abort())],
  ['the storage is full', fillsStorage],
  ['the stored data comes from a newer version', inAll({ state: { gold: 'for ever', photos: 7, items: {} }, version: 99 })],
  ['the stored data comes from an older version', inAll({ state: { coins: null, photos: null }, version: 0 })],
  ['the stored data is damaged', inAll('{"state":')],
])('the app starts although %s', async (_, spoil) => {
  const app = await openApp({
    before: async (page) => {
      await asGuest(page)
      await spoil(page)
    },
  })
  const { page } = app
  await page.getByRole('main').getByRole('button').first().waitFor()
  // A drawn button doesn't show that the app reacts, so the test also changes the page.
  await page.getByRole('link', { name: 'Play' }).tap()
  await page.getByRole('heading', { name: 'Popular games' }).first().waitFor()
  expect(app.errors).toEqual([])
})

test.each([
  ['home', 'the page of a tab', /home/],
  ['tabs', 'the other tabs and what covers them', /tabs/],
  ['signIn', 'everything except the frame', /signIn/],
  ['texts', 'every text', /\/en-/],
])('without the file of %s (%s), the frame shows an error, and continues when the file loads', async (_, __, name) => {
  const lost = (route: Route) => route.abort()
  // The slash in `/\/en-/` ties the match to the start of the file name. Without it, a name such
  // as `screen-1.js` would match too.
  const file = (url: URL) => url.pathname.endsWith('.js') && name.test(url.pathname)
  const { page } = await openApp({
    path: '/game',
    before: async (opened) => {
      await asGuest(opened)
      await opened.route(file, lost)
    },
  })
  await page.getByRole('navigation').waitFor()
  await page.getByRole('alert').getByRole('heading', { name: 'This part didn’t open' }).waitFor()
  // `unroute` finds the route by the same matcher and handler, which is why both are constants.
  await page.unroute(file, lost)
  await page.getByRole('button', { name: 'Try again' }).first().tap()
  await page.getByRole('heading', { name: 'Popular games' }).first().waitFor()
})

test('if the sign-in sheet couldn’t be loaded, a new user can try again', async () => {
  const lost = (route: Route) => route.abort()
  const { page } = await openApp({ lang: 'fa', before: (opened) => opened.route('**/assets/signIn-*.js', lost) })
  const again = page.getByRole('alert').getByRole('button', { name: 'دوباره' })
  await again.waitFor()
  await page.unroute('**/assets/signIn-*.js', lost)
  await again.tap()
  await page.getByRole('dialog').waitFor()
})

/** When a faulty bundle freezes. The endless loop also blocks the code around the bundle. */
type Freezes = 'before it draws' | 'while it draws' | 'after its first picture'

/** A phone whose native shell runs a faulty bundle, until it is told to return to the built-in one. */
async function takeBadBundle(context: BrowserContext, when: Freezes): Promise<void> {
  await context.addInitScript(installShell, phonePlugins())
  await context.addInitScript((point) => {
    // Decided anew on each page load. The pages of a context share this storage, so a reset called
    // in one start still holds in the next.
    const bad = !localStorage.getItem('shell.reset')
    const bundle = bad ? { id: 'b5', version: '2.1.0+5', status: 'success' } : { id: 'builtin', version: '', status: 'success' }
    window.kvShell.reply('BundleUpdater', 'current', { answer: { bundle } })
    window.kvShell.reply('BundleUpdater', 'reset', { answer: () => localStorage.setItem('shell.reset', '1') })
    if (!bad) return
    function freeze(): void {
      // The message must come before the loop, which never returns: the test waits for it to know
      // that the page hangs.
      console.log('frozen')
      for (;;);
    }
    const { getElementById } = document
    const boot = (window as unknown as { KVBoot: { ready: () => void } }).KVBoot
    // The first case freezes when `root` is looked up, the second when a `nav` appears in it. The
    // third waits two animation frames after `ready`, because the callback of the first still runs
    // before that frame is painted.
    if (point === 'before it draws')
      document.getElementById = (id) => {
        if (id === 'root') freeze()
        // Called with `document` as `this`, because the detached method would throw without it.
        return getElementById.call(document, id)
      }
    else if (point === 'while it draws')
      new MutationObserver(() => document.querySelector('#root nav') && freeze()).observe(document, { childList: true, subtree: true })
    // The splash screen has gone.
    else boot.ready = () => requestAnimationFrame(() => requestAnimationFrame(freeze))
  }, when)
}

test.each<[Freezes]>([['before it draws'], ['while it draws'], ['after its first picture']])(
  'a bundle that freezes %s locks nobody out: the third start runs the built-in one',
  async (when) => {
    // A healthy start comes first and is closed before the faulty shell is installed, because init
    // scripts affect only later page loads.
    const { page: first, context, origin } = await openApp({ before: asGuest })
    await first.getByRole('navigation').waitFor()
    await first.close()
    await takeBadBundle(context, when)
    for (let start = 1; start <= 2; start++) {
      const page = await context.newPage()
      const frozen = page.waitForEvent('console', (message) => message.text() === 'frozen')
      // The frozen page may never reach its load event, so `goto` waits only until the navigation
      // is committed.
      await page.goto(origin, { waitUntil: 'commit' })
      await frozen
      await page.close()
    }
    const page = await context.newPage()
    await page.goto(origin)
    await page.getByRole('link', { name: 'Play' }).tap()
    await page.getByRole('heading', { name: 'Popular games' }).first().waitFor()
    // Shows that the app itself asked for the reset, since only the answer to `reset` writes this
    // entry.
    expect(await page.evaluate(() => localStorage.getItem('shell.reset'))).toBe('1')
  },
)

test('another language appears when its texts have loaded, and until then everything stays readable', async () => {
  const { page } = await openApp({ path: '/settings/look', before: asGuest })
  const held: Route[] = []
  // The request is neither answered nor refused, which holds the app in the state between the two
  // languages until `continue`.
  await page.route('**/assets/fa-*.js', (route) => void held.push(route))
  await page.getByRole('tab', { name: 'فارسی' }).tap()
  await expect.poll(() => held.length).toBe(1)
  await page.getByRole('heading', { name: 'Look' }).waitFor()
  expect(await page.locator('html').getAttribute('dir')).toBe('ltr')
  await held[0]!.continue()
  await expect.poll(() => page.locator('html').getAttribute('dir')).toBe('rtl')
  await expect
    .poll(() =>
      page.getByRole('navigation', { includeHidden: true }).getByRole('link', { includeHidden: true }).first().getAttribute('aria-label'),
    )
    .toContain('اطراف')
})
