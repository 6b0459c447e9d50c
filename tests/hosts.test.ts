import { expect, test } from 'vitest'
import { publishPost } from '../dev/server/routes/posts'
import { failHost } from './app'
import { openAsSara } from './sara'

test.each(['refuses', 'hangs', 'page'] as const)('without the hosts of photos, events and the map (%s), all tabs work', async (how) => {
  const app = await openAsSara()
  const { page, standIn, errors, refused } = app
  const mina = standIn.world.addUser({ name: 'Mina' })
  publishPost(standIn.world, mina, { media: [{ id: 1, kind: 'photo', src: '/v1/files/1' }], caption: 'Dawn' })
  for (const host of ['photos', 'socket', 'map'] as const) await failHost(app, host, how)
  await page.reload()
  for (const [tab, shown] of [
    ['Explore', /^Dawn/],
    ['Chats', /./],
    ['Play', /./],
    ['Me', 'Settings'],
    ['Around', 'Filter'],
  ] as const) {
    await page.getByRole('navigation').getByRole('link', { name: tab }).tap()
    await page.getByRole('main').getByRole('button', { name: shown }).filter({ visible: true }).first().waitFor()
  }
  expect([...errors, ...refused]).toEqual([])
})

test('without the API, the app says so, and goes on by itself when the API responds again', async () => {
  const app = await openAsSara({ town: true })
  const { page } = app
  const end = await failHost(app, 'api', 'page')
  await page.reload()
  await page.getByRole('button', { name: 'Try again' }).filter({ visible: true }).first().waitFor()
  await end()
  await page.getByRole('button', { name: 'Like', exact: true }).first().waitFor()
})
