import Pusher, { type Channel } from 'pusher-js'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startStandIn } from './standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

const once = (source: Pick<Channel, 'bind'>, event: string) => new Promise<unknown>((resolve) => source.bind(event, resolve))

test('the realtime service speaks to the public client: own channel, event, back after a cut, nobody else’s channel', async () => {
  const { standIn, origin } = server
  const user = standIn.world.addUser()
  const { token } = standIn.world.issueTokens(user)
  const client = new Pusher('0123456789abcdef0123', {
    cluster: '',
    wsHost: '127.0.0.1',
    wsPort: Number(new URL(origin).port),
    forceTLS: false,
    enabledTransports: ['ws'],
    channelAuthorization: { endpoint: `${origin}/broadcasting/auth`, transport: 'ajax', headers: { Authorization: `Bearer ${token}` } },
  })
  const name = `private-user.${user.id}`
  const own = client.subscribe(name)
  await once(own, 'pusher:subscription_succeeded')

  const heard = once(own, 'message.sent')
  standIn.realtime.publish(name, 'message.sent', { id: 7 })
  expect(await heard).toEqual({ id: 7 })

  const again = once(own, 'pusher:subscription_succeeded')
  standIn.realtime.cut()
  await again

  const refusal = (await once(client.subscribe('private-user.1'), 'pusher:subscription_error')) as { status: number }
  expect(refusal.status).toBe(403)
  client.disconnect()
})

test('a broken body and an upload given up on its way end only themselves', async () => {
  const { origin } = server
  const post = (body: BodyInit, signal?: AbortSignal) =>
    fetch(`${origin}/v1/crash`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
      signal,
      duplex: 'half',
    } as RequestInit)
  expect((await post('{')).status).toBe(400)
  const unfinished = new ReadableStream({ start: (stream) => stream.enqueue(new Uint8Array(10)) })
  await expect(post(unfinished, AbortSignal.timeout(50))).rejects.toThrow()
  expect((await post('{}')).status).toBe(204)
})

test('a call with an idempotency key runs once, even when its reply was lost', async () => {
  const { standIn, origin } = server
  const crash = () =>
    fetch(`${origin}/v1/crash`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'Idempotency-Key': 'one' },
      body: '{"events":[1]}',
    })
  standIn.trouble({ on: 'POST /crash', drop: 'after' })
  await expect(crash()).rejects.toThrow()
  expect((await crash()).status).toBe(204)
  expect(standIn.world.bag<unknown[]>('crashes', () => [])).toEqual([1])
})
