import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { pause, SECOND } from '#/lib/time'
import { asGuest, openApp, waitsInstead } from './app'
import { BUILT } from './build'

/**
 * The maximum size of the scripts that a phone reads before the first paint. New features are loaded later, so this grows only with the
 * frame around the screens.
 */
const MAX_SCRIPT = 410_000

test('the scripts for the first paint stay within their size limit', () => {
  const page = readFileSync(join(BUILT, 'index.html'), 'utf8')
  const scripts = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, path]) => path!)
  expect(scripts).not.toEqual([])
  expect(scripts.reduce((sum, path) => sum + statSync(join(BUILT, path)).size, 0)).toBeLessThan(MAX_SCRIPT)
})

test('a signed-in user loads no animation player before they need one', async () => {
  const loaded: string[] = []
  const { page } = await openApp({
    before: async (opened) => {
      opened.on('request', (request) => loaded.push(new URL(request.url()).pathname))
      await asGuest(opened)
    },
  })
  await expect.poll(() => loaded.some((path) => /layers/.test(path))).toBe(true)
  await page.waitForLoadState('networkidle')
  expect(loaded.filter((path) => /lottie/i.test(path))).toEqual([])
})

/**
 * What the app requests by itself when a returning user opens it. Each response takes a second on a phone line, and every phone asks for it at
 * every start, so a new line needs a reason.
 */
const START_REQUESTS = [
  'GET /ads/config',
  'GET /app/bootstrap',
  'GET /around',
  'GET /conversations',
  'GET /conversations archived',
  'GET /cups',
  'GET /games/active',
  'GET /games/invites',
  'GET /games/me',
  'GET /games/rooms',
  'GET /leagues',
  'GET /me',
  'GET /me/badges',
  'GET /me/blocks',
  'GET /me/friends',
  'GET /me/liked-by',
  'GET /me/missions',
  'GET /me/notifications',
  'GET /me/referral',
  'GET /me/rewards',
  'GET /me/viewers',
  'GET /me/viewers today',
  'GET /style',
  'GET /users/ID/followers',
  'GET /users/ID/following',
  'GET /users/ID/posts',
  'POST /broadcasting/auth private-channel',
  'POST /broadcasting/auth private-user',
  'POST /me/presence',
]

test('a start requests nothing twice, and only what is listed here', async () => {
  const { page, standIn, origin } = await openApp({
    before: async (opened) => {
      // After this time, the lists that need events are read without them, and once more later.
      await waitsInstead(opened, 2 * SECOND)
      await asGuest(opened)
    },
  })
  const hasRead = (end: string) => standIn.calls.some(({ path }) => path.endsWith(end))
  await expect.poll(() => hasRead('/posts') && hasRead('/games/active')).toBe(true)
  await page.goto('about:blank')

  const requests: string[] = []
  page.on('request', (request) => {
    const { pathname, search } = new URL(request.url())
    const [detail] = /archived|today|private-[a-z]+/.exec(search + request.postData()) ?? []
    const path = pathname.replace('/v1/', '/').replace(/\d+/, 'ID')
    // The map, posts that load ahead while the phone is idle, and an ad that was seen come sooner or later.
    const isOwn = /^\/(v1(?!\/(tiles|explore|ads\/events))|broadcasting)\//.test(pathname)
    if (isOwn) requests.push([request.method(), path, detail].filter(Boolean).join(' '))
  })
  await page.goto(origin)
  await expect.poll(() => START_REQUESTS.filter((request) => !requests.includes(request))).toEqual([])
  // What was missed would be read again by then.
  await pause(5 * SECOND)
  expect(requests.sort()).toEqual(START_REQUESTS)
})

test('a new user sees the sign-in sheet before anything else is loaded, and the tabs load while they read', async () => {
  const { page } = await openApp({
    before: async (opened) => {
      // After this time, the app loads everything else, even if nothing is visible yet. On a busy machine, that would be too early.
      await waitsInstead(opened, 3000)
      await opened.addInitScript(() => {
        new MutationObserver((_, observer) => {
          if (!document.querySelector('[role=dialog]')) return
          observer.disconnect()
          performance.mark('sheet')
        }).observe(document, { childList: true, subtree: true })
      })
    },
  })
  const ahead = () =>
    page.evaluate(() => {
      const [sheet] = performance.getEntriesByName('sheet')
      return performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\/(home|tabs|layers)-.*\.js/.test(name))
        .map(({ startTime }) => !sheet || startTime < sheet.startTime)
    })
  await expect.poll(ahead).toEqual([false, false, false])
})

test('the error panel appears even if a stylesheet doesn’t load', async () => {
  const held: Route[] = []
  let comes = false
  let page: Page | undefined
  const opening = openApp({
    before: async (opened) => {
      // Shortens the watchdog's long timeout for a development server.
      await waitsInstead(opened, 46_000, 500)
      await opened.route('**/*.css', async (route) => (comes ? route.continue() : void held.push(route)))
      page = opened
    },
  })
  await expect.poll(() => held.length).toBeGreaterThan(0)
  const panel = page!.getByRole('alert').getByRole('button', { name: 'Try again' })
  await panel.waitFor()
  await expect.poll(() => page!.evaluate(() => performance.getEntriesByType('paint').length)).toBeGreaterThan(0)

  comes = true
  for (const route of held) await route.continue()
  await opening
  await panel.waitFor({ state: 'detached' })
})
