import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { DAY, MINUTE } from '#/lib/time'
import { chatBetween, sendMessage } from '../dev/server/routes/chats'
import { giveGift } from '../dev/server/routes/gifts'
import { createInvite } from '../dev/server/routes/invites'
import { giveLike } from '../dev/server/routes/likes'
import { recordVisit } from '../dev/server/routes/people'
import { commentOn, likePost, publishPost } from '../dev/server/routes/posts'
import { holdingsOf } from '../dev/server/routes/session'
import { blocksOf, isFollowing } from '../dev/server/town/bonds'
import { openAsSara } from './sara'

/**
 * Returns the tap instead of doing it, so that an entry of `SCREENS` can carry it and run it once
 * its page is open.
 */
const tap = (name: string | RegExp) => (page: Page) => page.getByRole('button', { name }).filter({ visible: true }).first().tap()

async function search(page: Page): Promise<void> {
  await tap(/^Search/)(page)
  // Both people added below have 'Person' as their last name, so one search can bring up both.
  await page.getByRole('dialog', { name: 'Search' }).getByRole('textbox').fill('person')
}

/** Screens that name people who have done something, and how to reach the names. `POST` is the user's post. */
const SCREENS: [path: string, open?: (page: Page) => Promise<void>][] = [
  ['/messages'],
  ['/notifications'],
  ['/game'],
  ['/me/gifts'],
  ['/settings/activity'],
  ['/me?sheet=views'],
  ['/me', tap(/Likes/)],
  ['/post/POST', tap(/liked this/)],
  ['/post/POST?c=1'],
  ['/explore', search],
]

test('a blocked person disappears from every screen, can be reported, and returns when the block ends', {
  timeout: 15 * MINUTE,
}, async () => {
  const { page, standIn, origin, me, errors } = await openAsSara()
  const { world } = standIn
  holdingsOf(me).gold_until = Date.now() + DAY
  const post = publishPost(world, me, { media: [{ id: 1, kind: 'photo', src: '/toys/ludo.webp' }], caption: 'Old bridge' })
  const add = (name: string) => {
    const person = world.addUser({ name: `${name} Person`, username: name, seenAt: Date.now() + DAY })
    recordVisit(standIn, person, me)
    giveLike(standIn, person, me)
    giveGift(standIn, person, me, 'tea', null, Date.now(), true)
    sendMessage(standIn, chatBetween(world, person, me), person, { text: 'Hello' })
    createInvite(standIn, person, me, 'chess')
    likePost(standIn, post, person)
    commentOn(standIn, post, person, 'Nice')
    return person
  }
  const [reza, mina] = [add('Reza'), add('Mina')]
  const open = (path: string) => page.goto(origin + path)
  for (const person of [reza, mina]) {
    await open(`/u/${person.id}`)
    await tap(/^Follow/)(page)
    await expect.poll(() => isFollowing(world, me, person)).toBe(true)
    // The activity list notes it once the answer has arrived.
    await expect.poll(() => page.evaluate(() => localStorage.getItem('kv.activity'))).toContain(person.name)
  }

  /** Checks that every screen names Mina, and that exactly these name Reza. */
  async function onlyTheseNameReza(paths: readonly string[]): Promise<void> {
    for (const [path, reach] of SCREENS) {
      await open(path.replace('POST', String(post.id)))
      await reach?.(page)
      const shown = () => page.locator('body').ariaSnapshot()
      // Waiting for Mina comes first: before the list is drawn, Reza would be missing anyway, and
      // the checks below would pass too early.
      await expect.poll(shown, { message: path }).toContain('Mina')
      if (paths.includes(path)) {
        await expect.poll(shown, { message: path }).toContain('Reza')
        continue
      }
      expect(await shown(), path).not.toContain('Reza')
      // A later response for the page must not bring the name back.
      await page.waitForLoadState('networkidle')
      expect(await shown(), path).not.toContain('Reza')
    }
  }
  const all = SCREENS.map(([path]) => path)
  await onlyTheseNameReza(all)

  await open(`/u/${reza.id}`)
  await tap('More')(page)
  await tap(/^Block/)(page)
  // Without `exact`, a name also matches as a part and in any case, so 'Block' would find
  // 'Unblock' too.
  await page.getByRole('dialog').getByRole('button', { name: 'Block', exact: true }).last().tap()
  // The next page load could cut off the request, so the test goes on only when the block is in
  // the world.
  await expect.poll(() => blocksOf(world, me).block.has(reza.id)).toBe(true)
  await onlyTheseNameReza([])

  await open(`/u/${reza.id}`)
  await tap('Report')(page)
  await page.getByText('Fraud').tap()
  await tap('Send report')(page)
  await expect.poll(() => standIn.calls.some(({ path }) => path === '/reports')).toBe(true)
  await tap('Close')(page)
  await tap('Unblock')(page)
  await expect.poll(() => blocksOf(world, me).block.has(reza.id)).toBe(false)
  await onlyTheseNameReza(all)
  expect(errors).toEqual([])
})
