import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { asGuest, openApp, waitsInstead } from './app'
import { BUILT } from './build'

/** What a phone reads before it paints anything. What is added to the app comes after that, so this grows with the shell alone. */
const MOST_SCRIPT = 377_000

test('the script on the way to the first paint keeps within its limit', () => {
  const page = readFileSync(join(BUILT, 'index.html'), 'utf8')
  const scripts = [...page.matchAll(/(?:src|href)="([^"]+\.js)"/g)].map(([, path]) => path!)
  expect(scripts).not.toEqual([])
  expect(scripts.reduce((sum, path) => sum + statSync(join(BUILT, path)).size, 0)).toBeLessThan(MOST_SCRIPT)
})

test('who is already in loads nothing of the way in', async () => {
  const loaded: string[] = []
  const { page } = await openApp({
    before: async (opened) => {
      opened.on('request', (request) => loaded.push(new URL(request.url()).pathname))
      await asGuest(opened)
    },
  })
  await expect.poll(() => loaded.some((path) => /layers/.test(path))).toBe(true)
  await page.waitForLoadState('networkidle')
  expect(loaded.filter((path) => /wayIn|lottie/i.test(path))).toEqual([])
})

test('who comes for the first time sees the way in before anything else is loaded, and the tabs come while they read', async () => {
  const { page } = await openApp({
    before: async (opened) => {
      // All the rest comes in the end, also where there is nothing to see yet. On a busy machine that would be too soon.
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

test('a stylesheet that doesn’t come keeps nobody from the panel', async () => {
  const held: Route[] = []
  let comes = false
  let page: Page | undefined
  const opening = openApp({
    before: async (opened) => {
      // The watchdog's long patience with a development server, shortened.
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
