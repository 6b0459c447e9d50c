import { afterAll, beforeAll, expect, test } from 'vitest'
import { giveLocalStorage } from '../../../../dev/localStorage'
import { publishPost } from '../../../../dev/server/routes/posts'
import { startStandIn } from '../../../../dev/server/standIn'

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

test.each([
  ['Arabic letters', 'كوهنوردى'],
  ['a half-space', 'کوه\u200cنوردی'],
  ['a wrong letter', 'کوهنوزدی'],
])('a Persian word with %s finds its tag and its posts', async (_, words) => {
  const { searchPosts } = await import('./searchPosts')
  const { searchTags } = await import('./searchTags')
  expect((await searchTags(words)).map(({ slug }) => slug)).toEqual(['کوهنوردی'])
  expect((await searchPosts(words)).posts.map(({ caption }) => caption.fa)).toEqual(['صبح توچال #کوهنوردی'])
})

test.each(['#شب یلدا', '#شب\u200cيلدا'])('the tag %s finds its posts', async (tag) => {
  const { searchPosts } = await import('./searchPosts')
  for (const found of [await searchPosts(tag), await searchPosts('', { tag })])
    expect(found.posts.map(({ caption }) => caption.fa)).toEqual(['انار و حافظ #شب\u200cیلدا'])
})
