import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { apiRequest } from '#/core/net/apiClient'
import type { ApiConversation, ApiMessage } from '#/messages/wire'
import type { ApiPost } from '#/posts/post'
import { startStandIn } from '../standIn'
import type { User } from '../world'
import { cityId } from './card'

let town: Awaited<ReturnType<typeof startStandIn>>
let visitor: User
beforeAll(async () => {
  town = await startStandIn({ town: true })
  visitor = await town.signIn({ name: 'Sara' })
})
afterAll(() => town.stop())

interface Page<T> {
  data: T[]
  meta: { cursor: string | null; total?: number; unread?: number }
}
const get = <T>(path: string) => apiRequest(path) as Promise<Page<T>>

test('a newcomer finds friends, visitors, posts with pictures, conversations and notifications', async () => {
  const [friends, viewers, feed, inbox, notifications] = await Promise.all([
    get('/me/friends'),
    get('/me/viewers'),
    get<ApiPost>('/explore?limit=24'),
    get<ApiConversation>('/conversations?limit=50'),
    get('/me/notifications?limit=40'),
  ])
  expect(friends.meta.total).toBeGreaterThan(10)
  expect(viewers.data.length).toBeGreaterThan(0)
  expect(feed.data.every(({ media, author }) => media?.[0]?.src && author.name)).toBe(true)
  expect(inbox.data.filter(({ unread }) => unread > 0).length).toBeGreaterThan(1)
  expect(notifications.meta.unread).toBeGreaterThan(0)
})

test('whoever looks around meets those of their own city first', async () => {
  const mashhad = cityId('mashhad')
  Object.assign(visitor.me, { place: { mode: 'manual', city_id: mashhad } })
  const { data } = await get<{ city: { id: number } | null }>('/around?limit=100&scope=everywhere')
  const areNeighbours = data.map(({ city }) => city?.id === mashhad)
  const last = areNeighbours.lastIndexOf(true)
  expect(last).toBeGreaterThan(1)
  expect(areNeighbours.slice(0, last)).not.toContain(false)
})

test('somebody answers after a while, and once for two messages in a row', async () => {
  const { world, life } = town.standIn
  const friend = world.findUser(({ ways }) => !!ways?.quick && ways.lang === 'fa' && !ways.onlyLikes)!
  const { data: chat } = (await apiRequest(`/conversations/with/${friend.id}`, { method: 'POST' })) as { data: ApiConversation }
  const messages = async () => (await get<ApiMessage>(`/conversations/${chat.id}/messages`)).data
  const before = (await messages()).length
  for (const text of ['سلام', 'کجایی؟'])
    await apiRequest(`/conversations/${chat.id}/messages`, {
      method: 'POST',
      json: { kind: 'text', text, client_id: text },
    })
  expect((await messages()).length).toBe(before + 2)
  life.step(60)
  const [answer, ...rest] = await messages()
  expect(rest.length).toBe(before + 2)
  expect(answer).toMatchObject({ sender_id: friend.id, kind: 'text' })
  const city = (await apiRequest(`/users/${friend.username}`)) as { data: { city: { name: { fa: string } } } }
  expect(answer!.text).toContain(city.data.city.name.fa)
})

test('a day passes without a fault, and brings something', async () => {
  const log = vi.spyOn(console, 'error')
  const { meta } = await get('/me/notifications')
  visitor.seenAt = Date.now()
  town.standIn.life.step(24 * 60 * 60)
  expect(log).not.toHaveBeenCalled()
  expect((await get('/me/notifications')).meta.unread).toBeGreaterThan(meta.unread!)
})
