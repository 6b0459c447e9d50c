import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { SECOND } from '#/lib/time'
import { publishPost } from '../dev/server/routes/posts'
import { asGuest, openApp, waitsInstead } from './app'

test('after a post, the user finds the feed where they left it', async () => {
  const { page, standIn } = await openApp({ path: '/explore', before: asGuest })
  const author = standIn.world.addUser({ name: 'Mina' })
  for (let k = 1; k <= 90; k++) publishPost(standIn.world, author, { media: [], caption: `Post ${k}` })
  await page.reload()

  const scroller = page.locator('[data-tab-scroller]')
  const tiles = page.locator('.bento-tile')
  await tiles.first().waitFor()
  // Further down than one page of the feed.
  const goDown = () =>
    scroller.evaluate((feed) => {
      feed.scrollTop = 2437
      return feed.scrollTop
    })
  await expect.poll(goDown).toBe(2437)
  const inView = () =>
    tiles.evaluateAll((all) => {
      const seen = all.map((tile) => [tile.getAttribute('aria-label'), tile.getBoundingClientRect().top] as const)
      return seen.filter(([, top]) => top > 100 && top < 700)
    })
  await expect.poll(async () => (await inView()).length).toBeGreaterThan(5)
  const before = await inView()

  await page.getByRole('button', { name: before[3]![0]!, exact: true }).tap()
  await page.waitForURL(/\/post\/\d+$/)
  await page.getByRole('button', { name: 'Close' }).first().waitFor()
  await page.goBack()
  await page.waitForURL(/\/explore$/)
  await expect.poll(inView).toEqual(before)
})

test('after swiping on, the user finds the feed at the last post, and one step back from a hashtag leads to the post', async () => {
  const { page, standIn } = await openApp({ path: '/explore', before: asGuest })
  const author = standIn.world.addUser({ name: 'Mina' })
  for (let k = 1; k <= 60; k++) publishPost(standIn.world, author, { media: [], caption: `Post ${k} #tea`, at: 1_700_000_000_000 - k })
  await page.reload()
  await page.getByRole('button', { name: /^Post 2 / }).tap()
  const strip = page.locator('.reels-strip')
  // Further than the first page of the feed.
  for (let k = 2; k < 40; k++) {
    await expect.poll(() => strip.locator('> *').count()).toBeGreaterThan(k)
    await strip.evaluate((pages, to) => pages.scrollTo({ top: to * pages.clientHeight, behavior: 'instant' }), k)
    await strip.getByText(`Post ${k + 1} `).waitFor()
  }
  const address = page.url()
  await strip.getByText('Post 40 ').getByText('#tea').tap()
  await page.getByRole('heading', { name: 'Posts in #tea' }).waitFor()
  await page.goBack()
  await page.waitForURL(address)
  await page.locator('.reels').getByRole('button', { name: 'Close' }).tap()
  await page.waitForURL(/\/explore$/)
  await expect.poll(() => page.getByRole('dialog', { name: 'Search' }).count()).toBe(0)
  const tile = await page.getByRole('button', { name: /^Post 40 / }).boundingBox()
  expect(tile!.y).toBeGreaterThan(100)
  expect(tile!.y + tile!.height).toBeLessThan(740)
})

test('a clip whose download has stalled is requested again, and plays on', async () => {
  const before = async (page: Page) => {
    await asGuest(page)
    await waitsInstead(page, 10 * SECOND, SECOND)
  }
  const { page, standIn } = await openApp({ path: '/explore', before })
  const media = [{ id: 1, kind: 'video', src: '/v1/clips/bridge.mp4', poster: '/toys/ludo.webp', duration_ms: 6000 }]
  publishPost(standIn.world, standIn.world.addUser({ name: 'Mina' }), { media, caption: 'Bridge' })
  const { handle } = standIn
  let isStalled = false
  standIn.handle = (request, response) => {
    if (!isStalled && request.url?.includes('/clips/') && request.headers.range) {
      isStalled = true
      // Half of it arrives, and then nothing more.
      Object.assign(response, { end: (file: Buffer) => response.write(file.subarray(0, file.length / 2)) })
    }
    return handle.call(standIn, request, response)
  }
  await page.reload()
  await page.locator('.bento-tile').tap()
  const time = () => page.locator('video').evaluate(({ currentTime }: HTMLVideoElement) => currentTime)
  await expect.poll(time).toBeGreaterThan(5)
})
