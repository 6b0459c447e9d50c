import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { getSocketId } from '#/core/net/request/socketId'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { sendClientEvent, socketRequest } from './requests'
import {
  currentUserChannel,
  isChannelSubscribed,
  isRealtimeConnected,
  onChannelReady,
  onRealtimeConnection,
  onRealtimeEvent,
  type RealtimeEvent,
  startRealtime,
  unwatchChannel,
  watchChannel,
  watchUserChannel,
} from './socket'

const { script, signIn } = claimStandIn()

/** The check that the app runs every fifteen seconds. Here, it runs only when a test calls it. */
let check: () => void
beforeAll(() => {
  const timers = vi.spyOn(globalThis, 'setInterval').mockReturnValue(0 as never)
  startRealtime()
  check = timers.mock.calls.find(([, every]) => every === 15_000)![0] as () => void
  timers.mockRestore()
})

let ownChannel: string
beforeEach(async () => {
  const id = await signIn()
  ownChannel = `private-user.${id}`
  watchUserChannel(id)
  await vi.waitFor(() => expect(isChannelSubscribed(ownChannel)).toBe(true))
})
afterEach(async () => {
  vi.useRealTimers()
  await script('silence', { on: false })
})

/** Closes the connection. The app connects again a second later, so the test watches from the beginning. */
async function cutConnection(): Promise<void> {
  const lost = vi.waitFor(() => expect(isRealtimeConnected()).toBe(false))
  await script('cut')
  await lost
}

const setHidden = (value: boolean) => {
  Object.defineProperty(document, 'hidden', { configurable: true, get: () => value })
  document.dispatchEvent(new Event('visibilitychange'))
}

test('an event keeps its name, whatever fields its data has', async () => {
  const received: [string, RealtimeEvent][] = []
  const stop = onRealtimeEvent((channel, event) => received.push([channel, event]))
  await script('publish', { channel: ownChannel, event: 'profile.viewed', data: { name: 'Sara', id: 7 } })
  await vi.waitFor(() => expect(received).toEqual([[ownChannel, { name: 'profile.viewed', id: 7 }]]))
  await script('publish', { channel: ownChannel, event: 'access.changed', data: null })
  await vi.waitFor(() => expect(received.slice(1)).toEqual([[ownChannel, { name: 'access.changed' }]]))
  stop()
})

test('a request survives a lost connection and is answered once', async () => {
  await script('silence', { on: true })
  const answer = socketRequest(ownChannel, { action: 'echo', roll: 6 })
  await script('cut')
  await script('silence', { on: false })
  await expect(answer).resolves.toMatchObject({ roll: 6 })
  await expect(socketRequest(ownChannel, { action: 'refuse' })).rejects.toThrow('not_your_turn')
})

test('giving up a request doesn’t close a newer connection', async () => {
  await script('silence', { on: true })
  // There is a new connection before the request's own next attempt, however long that takes.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
  const answer = socketRequest(ownChannel, { action: 'echo' })
  vi.setSystemTime(Date.now() + 16_000)
  await script('cut')
  await expect.poll(isRealtimeConnected).toBe(false)
  await script('silence', { on: false })
  await vi.advanceTimersByTimeAsync(1500)
  await expect(answer).rejects.toThrow('socket_timeout')
  expect(isChannelSubscribed(ownChannel)).toBe(true)
})

test('a request whose channel was left doesn’t close the connection', async () => {
  await script('silence', { on: true })
  const answer = socketRequest(ownChannel, { action: 'echo' })
  const connection = getSocketId()
  unwatchChannel(ownChannel)
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + 16_000)
  await expect(answer).rejects.toThrow('socket_timeout')
  expect(getSocketId()).toBe(connection)
})

test('the previous user’s channels are silent as soon as another user signs in', async () => {
  await signIn()
  expect(isChannelSubscribed(ownChannel)).toBe(false)
})

test('an unsubscribed channel accepts no request, and a refused one isn’t requested again', async () => {
  watchChannel('private-user.1')
  await expect(socketRequest('private-user.1', {})).rejects.toThrow('socket_not_ready')
  expect(sendClientEvent('private-user.1', {})).toBe(false)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(isChannelSubscribed('private-user.1')).toBe(false)
  unwatchChannel('private-user.1')
})

test('after a guest has signed in, only the account’s own channel is watched', async () => {
  const next = await signIn()
  watchUserChannel(next)
  await vi.waitFor(() => expect(currentUserChannel()).toBe(`private-user.${next}`))
  expect(isChannelSubscribed(ownChannel)).toBe(false)
})

test('a token that expired overnight is refreshed for the channels', async () => {
  await script('expire')
  await cutConnection()
  await vi.waitFor(() => expect(isChannelSubscribed(ownChannel)).toBe(true))
})

test('ten minutes in the background, or ninety seconds without data, cause a new connection', async () => {
  let times = 0
  const stop = onChannelReady(() => times++, ownChannel)
  expect(times).toBe(1)
  vi.useFakeTimers({ toFake: ['Date'] })
  setHidden(true)
  vi.setSystemTime(Date.now() + 10 * 60_000)
  setHidden(false)
  expect(isRealtimeConnected()).toBe(false)
  await vi.waitFor(() => expect(times).toBe(2))

  vi.setSystemTime(Date.now() + 91_000)
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(times).toBe(3))
  stop()
})

test('a connection that opens but stays silent is closed', async () => {
  let next: WebSocket | undefined
  const Socket = WebSocket
  vi.stubGlobal(
    'WebSocket',
    class extends Socket {
      constructor(address: string) {
        super(address)
        next = this
      }
    },
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  await script('silence', { on: true })
  await cutConnection()
  await vi.waitFor(() => expect(next?.readyState).toBe(WebSocket.OPEN))
  await script('silence', { on: false })
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.setSystemTime(Date.now() + 16_000)
  check()
  await vi.waitFor(() => expect(isChannelSubscribed(ownChannel)).toBe(true))
})

test('a channel whose authorisation was lost is requested again', async () => {
  await script('trouble', { on: 'POST /broadcasting/auth', status: 429 })
  await cutConnection()
  await vi.waitFor(() => expect(isRealtimeConnected()).toBe(true))
  // The first checks may come before the refusal.
  await vi.waitFor(() => {
    check()
    expect(isChannelSubscribed(ownChannel)).toBe(true)
  })
})

test('an error in one listener affects neither the others nor the connection', async () => {
  const received: boolean[] = []
  const stops = [
    onRealtimeConnection((connected) => {
      if (!connected) throw new Error('a fault in a screen')
    }),
    onRealtimeConnection((connected) => received.push(connected)),
  ]
  await script('cut')
  await vi.waitFor(() => expect(received).toEqual([true, false, true]))
  for (const stop of stops) stop()
})
