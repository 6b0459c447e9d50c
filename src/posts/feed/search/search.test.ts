import { afterAll, beforeAll, expect, test } from 'vitest'
import { giveLocalStorage } from '../../../../dev/localStorage'
import { publishPost } from '../../../../dev/server/routes/posts'
import { startStandIn } from '../../../../dev/server/standIn'
import type { PostsPage } from '../../fetchPostsPage'

giveLocalStorage()
let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  const { world } = server.standIn
  const author = world.addUser()
  await server.signIn(author)
  for (const caption of ['صبح توچال #کوهنوردی', 'چای و کتاب #کتاب', 'انار و حافظ #شب‌یلدا'])
    publishPost(world, author, { media: [], caption })
})
afterAll(() => server.stop())

async function captionsOf(found: Promise<PostsPage>): Promise<string[]> {
  const { cachedPosts } = await import('../../postRecords')
  return cachedPosts((await found).ids).map(({ caption }) => caption)
}

test.each([
  ['Arabic letters', 'كوهنوردى'],
  ['a half-space', 'کوه\u200cنوردی'],
  ['a wrong letter', 'کوهنوزدی'],
])('a Persian word with %s finds its tag and its posts', async (_, words) => {
  const { searchPosts } = await import('./searchPosts')
  const { searchTags } = await import('./searchTags')
  expect((await searchTags(words)).map(({ slug }) => slug)).toEqual(['کوهنوردی'])
  expect(await captionsOf(searchPosts(words))).toEqual(['صبح توچال #کوهنوردی'])
})

test.each(['#شب یلدا', '#شب\u200cيلدا'])('the tag %s finds its posts', async (tag) => {
  const { searchPosts } = await import('./searchPosts')
  for (const found of [searchPosts(tag), searchPosts('', { tag })]) expect(await captionsOf(found)).toEqual(['انار و حافظ #شب\u200cیلدا'])
})

test('the page of a found post reads on through all results', async () => {
  const { furtherResults, searchPosts } = await import('./searchPosts')
  const { world } = server.standIn
  const author = world.addUser({ name: 'Reza' })
  for (let k = 0; k < 60; k++) publishPost(world, author, { media: [], caption: '#خانهٔ_ما' })
  const tag = 'خانهٔ_ما'
  const known = await searchPosts('', { tag })
  const readOn = furtherResults('', tag, known)
  server.standIn.trouble({ on: 'GET /search/posts', status: 503 })
  const lengths = [known.ids, await readOn(), await readOn(), await readOn(), await readOn()].map(({ length }) => length)
  expect(lengths).toEqual([24, 24, 48, 60, 60])
})
