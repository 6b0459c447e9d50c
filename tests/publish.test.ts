import { join } from 'node:path'
import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { postsOf } from '../dev/server/routes/posts'
import { asGuest, failHost, openApp, waitsInstead } from './app'

const fileOf = (path: string) => join(import.meta.dirname, '..', path)
/** Without a graphics processor, and on a single core, the check of a photo takes minutes. */
const LONG = 15 * MINUTE

test('a photo and a video are checked on the phone and then published', { timeout: LONG }, async () => {
  const { page, standIn, errors } = await openApp({
    path: '/post/new',
    remote: true,
    before: async (opened) => {
      await asGuest(opened)
      // The app gives up a check after 8 seconds to five minutes, depending on what it waits for.
      await waitsInstead(opened, [7 * SECOND, 5 * MINUTE], LONG)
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

test('where the files for the photo check are blocked, the user learns it, and the check runs as soon as they load', {
  timeout: LONG,
}, async () => {
  const app = await openApp({
    path: '/post/new',
    remote: true,
    before: async (opened) => {
      await asGuest(opened)
      // The time for checking one photo.
      await waitsInstead(opened, [7 * SECOND, 8 * SECOND], LONG)
    },
  })
  const { page } = app
  const unblock = await failHost(app, 'cdn')
  await page.locator('input[type=file]').setInputFiles(fileOf('public/scenes/umbrella.webp'))
  await page.getByText('The photo check couldn’t be downloaded. It tries again by itself.').waitFor()
  await unblock()
  const publish = page.getByRole('button', { name: 'Publish', exact: true })
  const isReady = async () => {
    // Ends the pause before the next attempt.
    await page.evaluate(() => dispatchEvent(new Event('online')))
    return publish.isEnabled()
  }
  await expect.poll(isReady, { timeout: LONG }).toBe(true)
})
