import { join } from 'node:path'
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { postsOf } from '../dev/server/routes/posts'
import { asGuest, openApp, waitsInstead } from './app'

const fileOf = (path: string) => join(import.meta.dirname, '..', path)
/** Without a graphics processor, and on a single core, the check of a photo takes minutes. */
const LONG = 15 * MINUTE

test('a photo and a video are checked on the phone and then published', { timeout: LONG }, async () => {
  const { page, standIn, errors } = await openApp({
    path: '/post/new',
    remote: true,
    before: async (opened) => {
      await asGuest(opened)
      // The app gives up a check after 8 to 120 seconds, depending on what it waits for.
      await waitsInstead(opened, [7 * SECOND, 2 * MINUTE], LONG)
      // The notice about the published post closes after this time.
      await waitsInstead(opened, 4200)
    },
  })
  const files = [fileOf('public/scenes/umbrella.webp'), fileOf('dev/server/clips/umbrella.mp4')]
  await page.locator('input[type=file]').setInputFiles(files)
  const publish = page.getByRole('button', { name: 'Publish', exact: true })
  await expect.poll(() => publish.isEnabled(), { timeout: LONG }).toBe(true)

  await publish.tap()
  await page.waitForURL(/\/explore$/)
  await page
    .getByRole('region', { name: 'Post on its way' })
    .getByRole('button', { name: /^Published/ })
    .waitFor()
  const [post] = postsOf(standIn.world).values()
  expect(post!.media.map(({ kind }) => kind)).toEqual(['photo', 'video'])
  // Drawings of umbrellas are clearly harmless.
  expect(post!.checks!.map((check) => JSON.parse(check).level)).toEqual(['clean', 'clean'])
  expect(errors).toEqual([])
})
