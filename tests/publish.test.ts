import { join } from 'node:path'
import { expect, test } from 'vitest'
import { postsOf } from '../dev/server/routes/posts'
import { asGuest, openApp } from './app'

const fileOf = (path: string) => join(import.meta.dirname, '..', path)

test('a photo and a video are checked on the phone and then published', { timeout: 300_000 }, async () => {
  const { page, standIn, errors } = await openApp({ path: '/post/new', before: asGuest, remote: true })
  const files = [fileOf('public/scenes/umbrella.webp'), fileOf('dev/server/clips/umbrella.mp4')]
  await page.locator('input[type=file]').setInputFiles(files)
  const publish = page.getByRole('button', { name: 'Publish', exact: true })
  const again = page.getByRole('button', { name: 'Try again', exact: true })
  // Without a graphics processor, the check may take longer than the app waits for it.
  const mayGoOut = async () => {
    if (await again.isVisible()) await again.tap()
    return (await publish.isVisible()) && (await publish.isEnabled())
  }
  await expect.poll(mayGoOut, { timeout: 240_000, interval: 500 }).toBe(true)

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
