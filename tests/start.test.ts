import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { asGuest, openApp } from './app'
import { BUILT } from './build'

/** What a phone reads before it paints anything. What is added to the app comes after that, so this grows with the shell alone. */
const MOST_SCRIPT = 410_000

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
  await page.waitForLoadState('networkidle')
  expect(loaded.filter((path) => /SignInSheet|AuthStage|lottie/i.test(path))).toEqual([])
  expect(loaded.some((path) => /layers/.test(path))).toBe(true)
})

test('a stylesheet that doesn’t come keeps nobody from the panel', async () => {
  let ask = (_: { page: Page; answer: () => Promise<void> }) => {}
  const asked = new Promise<Parameters<typeof ask>[0]>((resolve) => {
    ask = resolve
  })
  const opening = openApp({
    before: async (page) => {
      // The watchdog's long patience with a development server, shortened.
      await page.addInitScript(() => {
        const wait = window.setTimeout
        window.setTimeout = ((run: () => void, ms: number, ...rest: unknown[]) =>
          wait(run, ms === 46_000 ? 500 : ms, ...rest)) as typeof setTimeout
      })
      await page.route('**/*.css', (route) => ask({ page, answer: () => route.continue() }))
    },
  })
  const { page, answer } = await asked
  await page.getByRole('alert').getByText('start. Check your connection').waitFor()
  await expect.poll(() => page.evaluate(() => performance.getEntriesByType('paint').length)).toBeGreaterThan(0)
  await answer()
  await opening
})
