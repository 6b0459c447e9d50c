import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeTokens } from '#/core/net/tokens'
import { sendClientEvent, socketRequest } from './requests'
import {
  currentUserChannel,
  isChannelSubscribed,
  isRealtimeConnected,
  onChannelReady,
  onRealtimeEvent,
  type RealtimeEvent,
  startRealtime,
  unwatchChannel,
  watchChannel,
  watchUserChannel,
} from './socket'

/** The stand-in lives on the test page's own server and is scripted over HTTP. */
const script = (what: string, body: object = {}) =>
  fetch(`/v1/dev/${what}`, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) })

async function signIn(): Promise<string> {
  const reply = await fetch('/v1/auth/guest', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ device_id: crypto.randomUUID() }),
  })
  const { user, ...pair } = await reply.json()
  await storeTokens(pair)
  return `private-user.${user.id}`
}

let own: string
beforeEach(async () => {
  own = await signIn()
  watchUserChannel(own.slice('private-user.'.length))
  startRealtime()
  await vi.waitFor(() => expect(isChannelSubscribed(own)).toBe(true), 4000)
})
afterEach(async () => {
  vi.useRealTimers()
  await script('calm')
})

const hidden = (value: boolean) => {
  Object.defineProperty(document, 'hidden', { configurable: true, get: () => value })
  document.dispatchEvent(new Event('visibilitychange'))
}

test('an event keeps its own name, whatever its data is called', async () => {
  const heard: [string, RealtimeEvent][] = []
  const stop = onRealtimeEvent((channel, event) => heard.push([channel, event]))
  await script('publish', { channel: own, event: 'profile.viewed', data: { name: 'Sara', id: 7 } })
  await vi.waitFor(() => expect(heard).toEqual([[own, { name: 'profile.viewed', id: 7 }]]))
  stop()
})

test('a request lives through a cut in its middle and is answered once', async () => {
  await script('silence', { on: true })
  const answer = socketRequest(own, { action: 'echo', text: 'hello' })
  await script('silence', { on: false })
  await script('cut')
  await expect(answer).resolves.toMatchObject({ text: 'hello' })
  await expect(socketRequest(own, { action: 'refuse' })).rejects.toThrow('not_your_turn')
}, 10_000)

test('a channel that is not subscribed takes no request, and a refused one never is', async () => {
  watchChannel('private-user.1')
  await expect(socketRequest('private-user.1', {})).rejects.toThrow('socket_not_ready')
  expect(sendClientEvent('private-user.1', {})).toBe(false)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(isChannelSubscribed('private-user.1')).toBe(false)
  unwatchChannel('private-user.1')
})

test('after a guest has signed in, only the account’s own channel is watched', async () => {
  const next = await signIn()
  watchUserChannel(next.slice('private-user.'.length))
  await vi.waitFor(() => expect(currentUserChannel()).toBe(next))
  expect(isChannelSubscribed(own)).toBe(false)
})

test('a token that expired overnight is renewed for the channels', async () => {
  await script('expire')
  await script('cut')
  await vi.waitFor(() => expect(isChannelSubscribed(own)).toBe(false))
  await vi.waitFor(() => expect(isChannelSubscribed(own)).toBe(true), 4000)
})

test('ten minutes in the background, or ninety silent seconds, make a new connection', async () => {
  let times = 0
  const stop = onChannelReady(() => times++, own)
  expect(times).toBe(1)
  vi.useFakeTimers({ toFake: ['Date'] })
  hidden(true)
  vi.setSystemTime(Date.now() + 10 * 60_000)
  hidden(false)
  expect(isRealtimeConnected()).toBe(false)
  await vi.waitFor(() => expect(times).toBe(2), 4000)

  vi.setSystemTime(Date.now() + 91_000)
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(times).toBe(3), 4000)
  stop()
})
