import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { publishPost } from '../dev/server/routes/posts'
import type { User } from '../dev/server/world'
import { asGuest, openApp } from './app'

const media = [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }]

const STRIP = '[data-tab-scroller] button.w-24'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first()

/** What can be tapped on a post's own page: its neighbours wait above and below. */
const onPost = (page: Page, words: string, name: string | RegExp) =>
  page.locator('.reels-page', { hasText: words }).getByRole('button', { name, exact: true })

/** The posts that a part of the page shows, with their likes where these are told. */
const postsIn = (page: Page, part: string) =>
  page.locator(part).evaluateAll((tiles) => {
    const nameOf = (tile: Element) => tile.getAttribute('aria-label')?.replace(/^Open | #.*/g, '')
    return tiles.map((tile) => `${nameOf(tile)} ${tile.querySelector('.lucide-heart')?.parentElement?.textContent ?? ''}`.trim()).sort()
  })

/** A guest's app in which others have posts, and they have two. */
async function openFeed() {
  const app = await openApp({ before: asGuest, path: '/explore' })
  const { page, standIn } = app
  const { world } = standIn
  await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.token'))).toBeTruthy()
  const me = world.findUser(({ guest }) => guest)!
  const others = { mina: world.addUser({ name: 'Mina' }), reza: world.addUser({ name: 'Reza' }) }
  const publish = (author: User, words: string) => publishPost(world, author, { media, caption: `${words} #dawn` })
  const sunrise = publish(others.mina, 'Sunrise')
  for (let k = 0; k < 20; k++) sunrise.likes.add(world.addUser().id)
  publish(others.reza, 'Bridge')
  publish(others.reza, 'Market')
  publish(world.addUser({ name: 'Omid' }), 'Always')
  publish(me, 'Old words')
  publish(me, 'Second')
  await page.reload()
  await button(page, 'Sunrise #dawn').waitFor()
  return { ...app, sunrise, others }
}

interface Posts {
  mina: string[]
  reza: string[]
  mine: string[]
  archived?: string[]
}

test('what one does to a post shows wherever it stands, and after a restart', { timeout: 240_000 }, async () => {
  const { page, sunrise, others } = await openFeed()
  const close = () => button(page, 'Close').tap()
  const tabs = page.getByRole('navigation')
  const stand = (part: string, posts: string[]) =>
    expect.poll(() => postsIn(page, part), { message: part, timeout: 20_000 }).toEqual([...posts].sort())

  /** Walks through every place in which posts stand, from explore and back. */
  async function look({ mina, reza, mine, archived = [] }: Posts): Promise<void> {
    const feed = [...mina, ...reza, 'Always 0']
    await stand('[data-tab-scroller] .bento-tile', feed)
    await stand(STRIP, mine)

    await button(page, /^Search/).tap()
    const layer = page.getByRole('dialog', { name: 'Search' })
    await layer.getByRole('textbox').fill('#dawn')
    await layer.getByRole('textbox').press('Enter')
    await stand('[role="dialog"] button.aspect-square', [...feed, ...mine])
    await layer.getByRole('button', { name: 'Close' }).tap()

    for (const [who, posts] of Object.entries({ mina, reza })) {
      const { id } = others[who as keyof typeof others]
      await page.evaluate((to) => {
        history.pushState({ idx: history.length, key: to, usr: null }, '', to)
        dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
      }, `/u/${id}`)
      await page
        .getByText(/^Follow$|^Blocked$/)
        .first()
        .waitFor()
      await stand(
        '.grid-cols-3 > button.aspect-square',
        posts.map((post) => post.replace(/ \d+$/, '')),
      )
      await page.goBack()
      await page.waitForURL(/explore$/)
    }

    await tabs.getByRole('link', { name: 'Me' }).tap()
    await page.getByRole('heading', { name: 'Me', exact: true }).waitFor()
    await stand(STRIP, mine)
    await button(page, 'All').tap()
    await stand('button[aria-label^="Open"].aspect-square', [...mine, ...archived])
    await page.goBack()
    await page.waitForURL(/\/me$/)
    await tabs.getByRole('link', { name: 'Explore' }).tap()
    await button(page, /^Search/).waitFor()
  }
  /** It shows now. How the app tells it when it has started again, the next look says. */
  async function shows(posts: Posts): Promise<void> {
    await look(posts)
    await page.reload()
  }

  const now: Posts = { mina: ['Sunrise 21'], reza: ['Bridge 0', 'Market 0'], mine: ['Old words 0', 'Second 0'] }
  const like = async (likes: number) => {
    await button(page, 'Sunrise #dawn').tap()
    await onPost(page, 'Sunrise', 'Like').tap()
    await expect.poll(() => onPost(page, 'Sunrise', 'Like').textContent()).toBe(String(likes))
    await close()
    await expect.poll(() => sunrise.likes.size).toBe(likes)
  }
  await like(21)
  await shows(now)
  await like(20)
  now.mina = ['Sunrise 20']

  await button(page, 'Old words #dawn').tap()
  await onPost(page, 'Old words', 'This post').tap()
  await button(page, /^Edit post/).tap()
  await page.getByRole('textbox').first().fill('New words #dawn')
  await button(page, 'Save changes').tap()
  await page.locator('.reel-caption', { hasText: 'New words' }).waitFor()
  await close()
  now.mine = ['New words 0', 'Second 0']
  await shows(now)

  await button(page, 'Second #dawn').tap()
  await onPost(page, 'Second', 'This post').tap()
  await button(page, /^Archive/).tap()
  await page.waitForURL(/explore$/)
  Object.assign(now, { mine: ['New words 0'], archived: ['Second 0'] })
  await shows(now)

  const report = async (words: string, what: string) => {
    await button(page, `${words} #dawn`).tap()
    await onPost(page, words, 'More').tap()
    await button(page, what).tap()
  }
  await report('Bridge', 'Show less like this')
  await page.waitForURL(/explore$/)
  now.reza = ['Market 0']
  await shows(now)

  await button(page, 'Sunrise #dawn').tap()
  await onPost(page, 'Sunrise', /^Mina/).tap()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: 'More', exact: true }).tap()
  await sheet.getByRole('button', { name: 'Mute', exact: true }).tap()
  await page.getByRole('dialog', { name: 'Mina' }).waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await expect.poll(() => sheet.count()).toBe(0)
  await close()
  now.mina = []
  await shows(now)

  await report('Market', 'Block Reza')
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).tap()
  await page.waitForURL(/explore$/)
  now.reza = []
  await shows(now)

  await button(page, 'New words #dawn').tap()
  await onPost(page, 'New words', 'This post').tap()
  await button(page, /^Delete post/).tap()
  await page.getByRole('dialog', { name: 'Delete post' }).getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.waitForURL(/explore$/)
  now.mine = []
  await shows(now)
  await look(now)
})
