import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { getSocketId } from '#/core/net/request/socketId'
import { MINUTE, SECOND } from '#/lib/time'
import { giveBrowser } from '../../../dev/browser'
import { openMatch } from '../../../dev/server/matches/matches'
import { standInForTests } from '../../../dev/server/standInForTests'
import { startClock } from '../../../dev/walk/clock'
import {
  forceReconnect,
  isChannelSubscribed,
  isRealtimeConnected,
  onRealtimeEvent,
  startRealtime,
  unwatchChannel,
  watchChannel,
  watchUserChannel,
} from './socket'

giveBrowser()
const server = standInForTests()
const { advanceTime, waitFor, waitUntil, stop } = startClock(Date.now(), server.isAnswering)
afterAll(stop)
beforeAll(() => {
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
})

let match: string
beforeEach(async () => {
  const me = await waitFor(server.signIn())
  match = `private-match.${openMatch(server.standIn, 'chess', [me, server.standIn.world.addUser()]).id}`
  watchUserChannel(String(me.id))
  watchChannel(match)
  forceReconnect()
  await waitUntil(() => expect(isChannelSubscribed(match)).toBe(true))
  // The previous test may have left a longer timeout.
  await advanceTime(2 * MINUTE)
})

/** Lets time pass, and returns how many new connections were opened. */
async function countConnections(ms: number): Promise<number> {
  const seen = new Set([getSocketId()])
  for (const end = Date.now() + ms; Date.now() < end; await advanceTime(SECOND)) seen.add(getSocketId())
  seen.delete(null)
  return seen.size - 1
}

test('after a switch of the VPN, an open match gets events again within seconds', async () => {
  const received: string[] = []
  const stopListening = onRealtimeEvent((channel) => received.push(channel))
  server.standIn.realtime.strand()
  await advanceTime(15 * SECOND)
  server.standIn.realtime.publish(match, 'match.event', {})
  await waitUntil(() => expect(received).toEqual([match]))
  stopListening()
})

test('during a match, later switches are noticed as soon as the first', async () => {
  // While players respond every second, nothing else tests the connection.
  const events = setInterval(() => server.standIn.realtime.publish(match, 'match.event', {}), SECOND)
  onTestFinished(() => clearInterval(events))
  for (let switches = 0; switches < 4; switches++) {
    await advanceTime(2 * MINUTE)
    server.standIn.realtime.strand()
    expect(await countConnections(15 * SECOND)).toBe(1)
  }
})

test('a slow connection is kept, because another one would be just as slow', async () => {
  server.standIn.realtime.delayMs = 8 * SECOND
  expect(await countConnections(5 * MINUTE)).toBe(0)
  // The phone reports another network, or the server answers again after a slow request.
  dispatchEvent(new Event('online'))
  expect(await countConnections(MINUTE)).toBe(0)
})

test('in a network that soon silences each connection, they aren’t replaced every few seconds', async () => {
  const silence = setInterval(() => server.standIn.realtime.strand(), 2 * SECOND)
  const opened = await countConnections(5 * MINUTE)
  clearInterval(silence)
  expect(opened).toBeLessThan(8)
})

test('after a switch to a network that refuses sockets, the app soon knows that there is no connection', async () => {
  server.standIn.realtime.strand()
  server.standIn.realtime.down = true
  await advanceTime(15 * SECOND)
  expect(getSocketId()).toBeNull()
  server.standIn.realtime.down = false
  await waitUntil(() => expect(isChannelSubscribed(match)).toBe(true))
})

const setHidden = (hidden: boolean) => {
  Object.assign(document, { hidden })
  document.dispatchEvent(new Event('visibilitychange'))
}

test('in the background, the connection ends after five minutes, and the user’s return opens another', async () => {
  setHidden(true)
  await advanceTime(4 * MINUTE)
  expect(isRealtimeConnected()).toBe(true)
  expect(await countConnections(10 * MINUTE)).toBe(0)
  expect(isRealtimeConnected()).toBe(false)
  setHidden(false)
  await waitUntil(() => expect(isChannelSubscribed(match)).toBe(true))
})

test('a dead connection is replaced soon after the user’s return, even if the phone has slept during a ping', async () => {
  setHidden(true)
  server.standIn.realtime.delayMs = 40 * SECOND
  await advanceTime(100 * SECOND)
  server.standIn.realtime.delayMs = 0
  server.standIn.realtime.strand()
  setHidden(false)
  expect(await countConnections(10 * SECOND)).toBe(1)
})

test('after a return to a network where connections hang, matches soon use the API', async () => {
  setHidden(true)
  await advanceTime(20 * SECOND)
  server.standIn.realtime.silent = true
  setHidden(false)
  await advanceTime(5 * SECOND)
  expect(isChannelSubscribed(match)).toBe(false)
  server.standIn.realtime.silent = false
  await waitUntil(() => expect(isChannelSubscribed(match)).toBe(true))
})

test('a connection that works is kept, and without an open match, it isn’t tested', async () => {
  expect(await countConnections(MINUTE)).toBe(0)
  unwatchChannel(match)
  server.standIn.realtime.strand()
  expect(await countConnections(30 * SECOND)).toBe(0)
})
