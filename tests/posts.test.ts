import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { publishPost } from '../dev/server/routes/posts'
import type { User } from '../dev/server/world'
import { asGuest, openApp, sheetsHaveGone } from './app'

const media = [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }]

const STRIP = '[data-tab-scroller] button.w-24'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first()

/** A button on the post's own page. The neighbouring posts are loaded above and below it. */
const onPost = (page: Page, words: string, name: string | RegExp) =>
  page.locator('.reels-page', { hasText: words }).getByRole('button', { name, exact: true })

/** The posts in a part of the page, with the number of their likes where it is shown. */
const postsIn = (page: Page, part: string) =>
  page.locator(part).evaluateAll((tiles) => {
    const nameOf = (tile: Element) => tile.getAttribute('aria-label')?.replace(/^Open | #.*/g, '')
    return tiles.map((tile) => `${nameOf(tile)} ${tile.querySelector('.lucide-heart')?.parentElement?.textContent ?? ''}`.trim()).sort()
  })

/** Opens the app of a guest who has two posts, with several posts of other users. */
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
  await button(page, /^Sunrise #dawn/).waitFor()
  return { ...app, sunrise, others }
}

interface Posts {
  mina: string[]
  reza: string[]
  mine: string[]
  archived?: string[]
}

const stand = (page: Page, part: string, posts: string[]) =>
  expect.poll(() => postsIn(page, part), { message: part }).toEqual([...posts].sort())

/** Checks all places on this tab where posts appear: the feed, the strip with the user's own posts, and the search. */
async function lookAtExplore(page: Page, { mina, reza, mine }: Posts): Promise<void> {
  const feed = [...mina, ...reza, 'Always 0']
  await stand(page, '[data-tab-scroller] .bento-tile', feed)
  await stand(page, STRIP, mine)

  await button(page, /^Search/).tap()
  const layer = page.getByRole('dialog', { name: 'Search' })
  await layer.getByRole('textbox').fill('#dawn')
  await layer.getByRole('textbox').press('Enter')
  await stand(page, '[role="dialog"] button.aspect-square', [...feed, ...mine])
  await layer.getByRole('button', { name: 'Close' }).tap()
}

/** Checks the places with the user's own posts, including the archived ones. */
async function lookAtMine(page: Page, { mine, archived = [] }: Posts): Promise<void> {
  const tabs = page.getByRole('navigation')
  await tabs.getByRole('link', { name: 'Me' }).tap()
  await page.getByRole('heading', { name: 'Me', exact: true }).waitFor()
  await stand(page, STRIP, mine)
  await button(page, 'All').tap()
  await stand(page, 'button[aria-label^="Open"].aspect-square', [...mine, ...archived])
  await page.goBack()
  await page.waitForURL(/\/me$/)
  await tabs.getByRole('link', { name: 'Explore' }).tap()
  await button(page, /^Search/).waitFor()
}

/** Checks the posts on another user's profile. */
async function lookAtPage(page: Page, { id }: User, posts: string[]): Promise<void> {
  await sheetsHaveGone(page)
  await page.evaluate((to) => {
    history.pushState({ idx: history.length, key: to, usr: null }, '', to)
    dispatchEvent(new PopStateEvent('popstate', { state: history.state }))
  }, `/u/${id}`)
  await page
    .getByText(/^Follow$|^Blocked$/)
    .first()
    .waitFor()
  const names = posts.map((post) => post.replace(/ \d+$/, ''))
  await stand(page, '.grid-cols-3 > button.aspect-square', names)
  await page.goBack()
  await page.waitForURL(/explore$/)
}

// Each check except the last is followed by a restart. The next check also covers the state after that.

test('the user’s likes, edits, archiving and deletions show wherever the post appears, even after a restart', {
  timeout: 240_000,
}, async () => {
  const { page, sunrise } = await openFeed()
  const now: Posts = { mina: ['Sunrise 21'], reza: ['Bridge 0', 'Market 0'], mine: ['Old words 0', 'Second 0'] }
  async function look(): Promise<void> {
    await lookAtExplore(page, now)
    await lookAtMine(page, now)
  }
  const close = () => button(page, 'Close').tap()

  const like = async (likes: number) => {
    await button(page, /^Sunrise #dawn/).tap()
    await onPost(page, 'Sunrise', 'Like').tap()
    await expect.poll(() => onPost(page, 'Sunrise', 'Like').textContent()).toBe(String(likes))
    await close()
    await expect.poll(() => sunrise.likes.size).toBe(likes)
  }
  await like(21)
  await look()
  await page.reload()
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
  await look()
  await page.reload()

  await button(page, 'Second #dawn').tap()
  await onPost(page, 'Second', 'This post').tap()
  await button(page, /^Archive/).tap()
  await page.waitForURL(/explore$/)
  Object.assign(now, { mine: ['New words 0'], archived: ['Second 0'] })
  await look()
  await page.reload()

  await button(page, 'New words #dawn').tap()
  await onPost(page, 'New words', 'This post').tap()
  await button(page, /^Delete post/).tap()
  await page.getByRole('dialog', { name: 'Delete post' }).getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.waitForURL(/explore$/)
  now.mine = []
  await look()
  await page.reload()
  await look()
})

test('hidden posts and posts of blocked users appear nowhere, and those of muted users only on their profile, even after a restart', {
  timeout: 240_000,
}, async () => {
  const { page, others } = await openFeed()
  const now: Posts = { mina: ['Sunrise 20'], reza: ['Bridge 0', 'Market 0'], mine: ['Old words 0', 'Second 0'] }
  async function look(): Promise<void> {
    await lookAtExplore(page, now)
    await lookAtPage(page, others.mina, ['Sunrise'])
    await lookAtPage(page, others.reza, now.reza)
  }
  const report = async (words: string, what: string) => {
    await button(page, new RegExp(`^${words} #dawn`)).tap()
    await onPost(page, words, 'More').tap()
    await button(page, what).tap()
  }
  await look()
  await report('Bridge', 'Hide this post')
  await page.waitForURL(/explore$/)
  now.reza = ['Market 0']
  await look()
  await page.reload()

  await button(page, /^Sunrise #dawn/).tap()
  await onPost(page, 'Sunrise', /^Mina/).tap()
  const sheet = page.getByRole('dialog')
  await sheet.getByRole('button', { name: 'More', exact: true }).tap()
  await sheet.getByRole('button', { name: 'Hide card and posts', exact: true }).tap()
  await sheet.getByRole('button', { name: 'Hide card and posts', exact: true }).waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await expect.poll(() => sheet.count()).toBe(0)
  await button(page, 'Close').tap()
  now.mina = []
  await look()
  await page.reload()

  await report('Market', 'Block Reza')
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).tap()
  await page.waitForURL(/explore$/)
  now.reza = []
  await look()
  await page.reload()
  await look()
})
