import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { publishPost } from '../dev/server/routes/posts'
import { asGuest, openApp } from './app'

const media = [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }]

const STRIP = '[data-tab-scroller] button.w-24'

/** A guest's app in which a friend has a post, and they have two. */
async function openFeed() {
  const app = await openApp({ before: asGuest, path: '/explore' })
  const { page, standIn } = app
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const mina = world.addUser({ name: 'Mina' })
  const sunrise = publishPost(world, mina, { media, caption: 'Sunrise #dawn' })
  for (let k = 0; k < 20; k++) sunrise.likes.add(world.addUser().id)
  publishPost(world, me, { media, caption: 'Old words #dawn' })
  publishPost(world, me, { media, caption: 'Second #dawn' })
  await page.reload()
  await button(page, 'Sunrise #dawn').waitFor()
  return { ...app, sunrise }
}

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first()

/** What can be tapped on a post's own page: its neighbours wait above and below. */
const onPost = (page: Page, words: string, name: string | RegExp) =>
  page.locator('.reels-page', { hasText: words }).getByRole('button', { name, exact: true })

/** The posts that a part of the page shows, with their likes. */
const postsIn = (page: Page, part: string) =>
  page.locator(part).evaluateAll((tiles) => {
    const nameOf = (tile: Element) => tile.getAttribute('aria-label')?.replace(/^Open | #.*/g, '')
    return tiles.map((tile) => `${nameOf(tile)} ${tile.querySelector('.lucide-heart')?.parentElement?.textContent}`).sort()
  })

interface Places {
  feed: string[]
  /** The person's own, in strips. */
  mine: string[]
  search: string[]
  /** All of one's own, with the archive. */
  all: string[]
}

/** Walks through every place in which posts stand, from explore and back. */
async function expectEverywhere(page: Page, { feed, mine, search, all }: Places): Promise<void> {
  const shows = (part: string, posts: string[]) => expect.poll(() => postsIn(page, part), { timeout: 20_000 }).toEqual(posts)
  await shows('[data-tab-scroller] .bento-tile', feed)
  await shows(STRIP, mine)

  await button(page, /^Search/).tap()
  const layer = page.getByRole('dialog', { name: 'Search' })
  await layer.getByRole('textbox').fill('#dawn')
  await layer.getByRole('textbox').press('Enter')
  await shows('[role="dialog"] button.aspect-square', search)
  await layer.getByRole('button', { name: 'Close' }).tap()

  const tabs = page.getByRole('navigation')
  await tabs.getByRole('link', { name: 'Me' }).tap()
  await page.getByRole('heading', { name: 'Me', exact: true }).waitFor()
  await shows(STRIP, mine)
  await button(page, 'All').tap()
  await shows('button[aria-label^="Open"].aspect-square', all)
  await page.goBack()
  await page.waitForURL(/\/me$/)
  await tabs.getByRole('link', { name: 'Explore' }).tap()
  await button(page, /^Search/).waitFor()
}

test('what one does to a post shows wherever it stands, and after a restart', async () => {
  const { page, sunrise } = await openFeed()
  /** Now, and when the app has started again. */
  const shows = async (places: Places) => {
    await expectEverywhere(page, places)
    await page.reload()
    await expectEverywhere(page, places)
  }
  const close = () => button(page, 'Close').tap()

  const own = ['Old words 0', 'Second 0']
  const like = async (likes: number) => {
    await button(page, 'Sunrise #dawn').tap()
    await onPost(page, 'Sunrise', 'Like').tap()
    await expect.poll(() => onPost(page, 'Sunrise', 'Like').textContent()).toBe(String(likes))
    await close()
    await expect.poll(() => sunrise.likes.size).toBe(likes)
  }
  await like(21)
  await shows({ feed: ['Sunrise 21'], mine: own, search: [...own, 'Sunrise 21'], all: own })
  await like(20)

  await button(page, 'Old words #dawn').tap()
  await onPost(page, 'Old words', 'This post').tap()
  await button(page, /^Edit post/).tap()
  await page.getByRole('textbox').first().fill('New words #dawn')
  await button(page, 'Save changes').tap()
  await page.locator('.reel-caption', { hasText: 'New words' }).waitFor()
  await close()
  const edited = ['New words 0', 'Second 0']
  await shows({ feed: ['Sunrise 20'], mine: edited, search: [...edited, 'Sunrise 20'], all: edited })

  await button(page, 'Second #dawn').tap()
  await onPost(page, 'Second', 'This post').tap()
  await button(page, /^Archive/).tap()
  await page.waitForURL(/explore$/)
  const left = ['New words 0']
  await shows({ feed: ['Sunrise 20'], mine: left, search: ['New words 0', 'Sunrise 20'], all: edited })

  await button(page, 'Sunrise #dawn').tap()
  await onPost(page, 'Sunrise', /^Mina/).tap()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: 'More', exact: true }).tap()
  await sheet.getByRole('button', { name: 'Mute', exact: true }).tap()
  await page.getByRole('dialog', { name: 'Mina' }).waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await expect.poll(() => sheet.count()).toBe(0)
  await close()
  await shows({ feed: [], mine: left, search: left, all: edited })

  await button(page, 'New words #dawn').tap()
  await onPost(page, 'New words', 'This post').tap()
  await button(page, /^Delete post/).tap()
  await page.getByRole('dialog', { name: 'Delete post' }).getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.waitForURL(/explore$/)
  await expect.poll(() => postsIn(page, STRIP)).toEqual([])
  await page.reload()
  await button(page, /^Search/).waitFor()
  expect(await postsIn(page, '[data-tab-scroller] .bento-tile, [data-tab-scroller] button.w-24')).toEqual([])
})
