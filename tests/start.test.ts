import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Route } from 'playwright'
import { expect, test } from 'vitest'
import { asGuest, openApp, waitsInstead } from './app'
import { BUILT } from './build'

/**
 * The maximum size of the scripts that a phone reads before the first paint. New features are loaded later, so this grows only with the
 * frame around the screens.
 */
const MAX_SCRIPT = 407_000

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
