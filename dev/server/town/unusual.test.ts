/*
 * Checks the accounts with extreme data through the API, each test signing in as the person it
 * needs. Signing in matters for the popular one, whose crowd is created at that moment and not
 * when the town starts. The tests share one server.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { apiRequest } from '#/core/net/request/apiClient'
import type { ApiPost } from '#/posts/post'
import { personOf } from '../routes/people'
import { startStandIn } from '../standIn'

let town: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  town = await startStandIn({ town: true })
})
afterAll(() => town.stop())

interface Page {
  data: { id: number }[]
  meta: { cursor: string | null; total?: number }
}
const get = (path: string) => apiRequest(path) as Promise<Page>

test('photos of unusual people are signed files, as if they were uploaded', async () => {
  await town.signIn({ name: 'Sara' })
  const { data } = (await apiRequest('/users/standing')) as { data: { photos: { url: string }[] } }
  const { url } = data.photos[0]!
  expect(url).toMatch(/\/v1\/files\/\d+\?signature=/)
  const reply = await fetch(url)
  expect(reply.headers.get('Content-Type')).toBe('image/svg+xml')
  expect(await reply.text()).toContain('height="1600"')
})

test('the newcomer has nothing, and all unusual people have ids below those of the town', async () => {
  // The newcomer joins after the loops that make the others friends, which is why the lists below
  // are empty.
  const { id } = await town.signIn(personOf(town.standIn, 'newcomer'))
  // They were added last.
  expect(id).toBeLessThan(1001)
  const { user } = (await apiRequest('/me')) as { user: object }
  expect(user).toMatchObject({ coins: 0, diamonds: 0, photos: [], counts: { followers: 0, views: 0 } })
  for (const list of ['/me/friends', '/conversations', '/me/notifications', '/me/inventory']) expect((await get(list)).data).toEqual([])
})

test('the popular one gets strangers’ messages page by page, and new likes each second', async () => {
  const { id } = await town.signIn(personOf(town.standIn, 'popular'))
  const inbox = await get('/conversations')
  // A full first page; the crowd has 900 conversations in total.
  expect(inbox.data).toHaveLength(50)
  expect((await get('/conversations?cursor=900')).data.length).toBeGreaterThan(0)
  const readPost = async () => ((await apiRequest(`/users/${id}/posts`)) as { data: ApiPost[] }).data[0]!
  const { id: post, counts } = await readPost()
  expect((await get(`/posts/${post}/comments`)).meta.total).toBe(8000)
  town.standIn.life.advanceTime(10)
  // Each second brings one event with four likes, so ten seconds add 40 to whatever the post had
  // before.
  expect((await readPost()).counts!.likes).toBe(counts!.likes! + 40)
})
