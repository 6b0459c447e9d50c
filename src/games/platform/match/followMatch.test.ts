import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { isMe } from '#/account/ownIdentity'
import { buildSettings } from '#/core/build/buildSettings'
import { apiRequest } from '#/core/net/request/apiClient'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { ludoRoll } from '#/games/ludo/online/ludoCalls'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { useBlocksStore } from '#/people/blocksStore'
import { giveBrowser } from '../../../../dev/browser'
import { signInFriend } from '../../../../dev/server/signInFriend'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { startClock } from '../../../../dev/walk/clock'
import { gamesState } from '../hub/hubStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { matchStatus } from '../lobby/waitedMatches'
import { createRoom, fetchRoom } from '../rooms/roomCalls'
import { createEventWire, type FollowedMatch, followMatch, type MatchShow, parseActionResponse } from './followMatch'
import type { GameMatch, MatchStep } from './gameMatch'
import { fetchMatch, matchSince, setMatchAway, stepsIn, syncMatch } from './matchCalls'
import { onMatchCrowd, onMatchEvents, onMatchReaction } from './matchEvents'
import type { MatchNews } from './matchWire'
import { useNetQuality } from './netQuality'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from './transport'

giveBrowser()

const server = standInForTests()
const { advanceTime, waitFor, waitUntil, stop } = startClock(Date.now(), server.isAnswering)
afterAll(stop)
/**
 * Looks up the global `fetch` at each call, so a test that stubs it also affects the scripting
 * requests below.
 */
const post = (path: string, body: object = {}) =>
  fetch(`${buildSettings.apiRoot}/${path}`, { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify(body) })
const scriptServer = (what: string, body?: object) => post(`dev/${what}`, body)

let requestAsFriend: Awaited<ReturnType<typeof signInFriend>>
let id: number
/**
 * Reads `id` when it is called, since each test has another match.
 */
const waitForSocket = () => waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(true))

beforeAll(() => {
  buildSettings.realtimeOrigin = server.origin
  startRealtime()
})
beforeEach(async () => {
  const me = String((await waitFor(server.signIn())).id)
  watchUserChannel(me)
  // The subscription is complete before the room exists, so nothing that the friend's join reports
  // on this channel can come too early.
  await waitUntil(() => expect(isChannelSubscribed(`private-user.${me}`)).toBe(true))
  const { room } = await createRoom('monch2')
  requestAsFriend = await signInFriend()
  // The join fills the room and starts the match, so its response already contains the match. The
  // next line checks that the room names the same one.
  id = (await requestAsFriend(`/games/rooms/${room!.id}/join`, {})).match.id
  expect(await fetchRoom(room!.id)).toMatchObject({ room: { state: 'started', match_id: id } })
})

let followed: FollowedMatch | undefined
/**
 * One object for all tests. `startFollowing` gives it new arrays, and the callbacks look these up
 * through `seen` at each call, so records of an earlier match don't remain.
 */
const seen = { adopted: [] as GameMatch[], steps: [] as number[], news: [] as MatchNews[], failed: 0 }
/** The result is reported only once, and news about players may follow it. */
const isResultSeen = () => seen.news.some(({ result }) => result?.players.length === 2)
function startFollowing(wire = createEventWire(), quiet?: 'away'): FollowedMatch {
  Object.assign(seen, { adopted: [], steps: [], news: [], failed: 0 })
  const show: MatchShow<MatchStep> = {
    // `showMatch` is also called when a read confirms the version already shown. Only matches that
    // moved the screen are recorded, so opening at version 0 and reading version 0 again leaves
    // one entry.
    showMatch: (match, moved) => moved && seen.adopted.push(match),
    // Returns undefined, which `followMatch` takes as shown. Only `false` or an error would mean
    // that the step could not be shown.
    showStep: ({ version }) => void seen.steps.push(version),
    onUpdate: (updates) => seen.news.push(updates),
    onUnavailable: () => seen.failed++,
  }
  followed = followMatch(id, show, { wire, watch: false, quiet })
  return followed
}
/** Follows the match until its first requests are answered, because a late one could already return the next step. */
async function followUntilCurrent(...how: Parameters<typeof startFollowing>): Promise<FollowedMatch> {
  const match = startFollowing(...how)
  await waitForSocket()
  await waitUntil(() => expect(seen.adopted).toHaveLength(1))
  // `resync` starts a new read after one that is already running, so once it resolves, the reads
  // caused by opening and by the channel becoming ready are done.
  await match.resync()
  return match
}
/** Replaces the request for missed steps, whose answer could arrive at any time. */
const unanswered = () => new Promise<never>(() => {})
const setHidden = (value: boolean) => {
  // Has to be configurable, because the property is defined again at each call. Changing it fires
  // nothing by itself, hence the event, which `followMatch` needs in order to react.
  Object.defineProperty(document, 'hidden', { configurable: true, get: () => value })
  document.dispatchEvent(new Event('visibilitychange'))
}
afterEach(async () => {
  // Comes before the page is made visible again, because a running follower would answer that
  // event with another read.
  followed?.stop()
  followed = undefined
  setHidden(false)
  unwatchMatchChannel(id)
  await scriptServer('endTroubles')
})

const API_ROLL = 'POST /games/ludo/matches/:id/roll'

test('an action uses the socket, or the API while the match’s channel is down', async () => {
  await scriptServer('trouble', { on: API_ROLL, status: 500, times: 3 })
  await expect(waitFor(ludoRoll(id, 0))).rejects.toThrow('api 500')
  watchMatchChannel(id)
  await waitForSocket()
  await scriptServer('trouble', { on: API_ROLL, status: 500, times: 3 })
  // The API would still answer with a 500 here, so a successful roll proves that the socket was
  // used.
  expect(stepsIn(await waitFor(ludoRoll(id, 0))).steps).toMatchObject([{ version: 1 }])
  await scriptServer('endTroubles')
  unwatchMatchChannel(id)
  expect(await matchSince(id, 0)).toMatchObject({ version: 1, events: [{ version: 1 }] })
})

test('a match with a blocked user continues without their reactions, and they don’t count as a spectator', async () => {
  watchMatchChannel(id)
  await waitForSocket()
  const received: (string | number)[] = []
  const ends = [
    onMatchReaction((_, __, ___, emoji) => received.push(emoji)),
    onMatchEvents((_, __, version) => received.push(version)),
    onMatchCrowd((_, count) => received.push(`${count} watch`)),
  ]
  const { id: opponent } = (await fetchMatch(id)).players.find(({ user }) => !isMe(user?.id))!.user!
  await requestAsFriend(`/games/matches/${id}/react`, { emoji: 'wink' })
  await waitUntil(() => expect(received).toEqual(['wink']))
  useBlocksStore.getState().block(opponent)
  // Sent before the roll. The exact comparison below fails if it is passed on, while the roll's
  // version 1 shows that other events of the match still arrive.
  await requestAsFriend(`/games/matches/${id}/react`, { emoji: 'cry' })
  await waitFor(ludoRoll(id, 0))
  await waitUntil(() => expect(received).toEqual(['wink', 1]))
  await requestAsFriend(`/games/matches/${id}/pulse`, { watch: true })
  await waitUntil(() => expect(received).toEqual(['wink', 1, '0 watch']))
  for (const end of ends) end()
  // The blocks are kept in a store outside this test and would otherwise apply to later ones.
  useBlocksStore.getState().unblock(opponent)
})

test('an action that arrives over both the socket and the API is done once, and is shown even if its response was lost', async () => {
  const match = await followUntilCurrent()
  const done = match.performAction(async (version) => {
    // Silenced only inside the action, when the channel is already subscribed, so the roll still
    // starts on the socket and then gets no answer there.
    await scriptServer('silence', { on: true })
    const roll = ludoRoll(id, version)
    // The socket's request was carried out, but its response is lost.
    await apiRequest(`/games/ludo/matches/${id}/roll`, { method: 'POST', json: { version }, fireAndForget: true })
    return parseActionResponse(await roll.finally(() => scriptServer('silence', { on: false })))
  })
  expect(await waitFor(done)).toBe(true)
  expect((await fetchMatch(id)).version).toBe(1)
  // The opening match is one record. Version 1 adds exactly one more, either as a step or as a
  // match that was read, depending on which arrives first. Three would mean that it was shown
  // twice.
  await waitUntil(() => expect(seen.steps.length + seen.adopted.length).toBe(2))
})
/** Plays for the player whose turn it is, over the API. At the start it doesn't matter which pawn moves. */
async function playAnyStep(): Promise<void> {
  const { board, version } = await fetchMatch(id)
  const { turn, dice } = board as { turn: number; dice: number | null }
  // Without dice the player has to roll, otherwise to move. At the start, for example, `dice` is
  // null and version 0 is sent with `roll`, which leads to version 1.
  const [action, json] = dice === null ? ['roll', { version }] : ['move', { version, pawn: 0 }]
  const path = `/games/ludo/matches/${id}/${action}`
  // Turn 3 belongs to the signed-in user, and other turns are played as the friend. The server
  // needs the request from the player whose turn it is.
  await (turn === 3 ? apiRequest(path, { method: 'POST', json, fireAndForget: true }) : requestAsFriend(path, json))
}

test('steps are shown one by one, and if one was missed the whole match is read', async () => {
  // With `readSince` unanswered, a missing step can't be filled in singly, so only a read of the
  // whole match can close the gap.
  await followUntilCurrent({ ...createEventWire(), readSince: unanswered })
  await playAnyStep()
  await playAnyStep()
  await waitUntil(() => expect(seen.steps).toEqual([1, 2]))
  await scriptServer('silence', { on: true })
  await playAnyStep()
  await scriptServer('silence', { on: false })
  await playAnyStep()
  // Step 3 was lost in the silence. Step 4 doesn't follow 2, so the match becomes outdated, its
  // waiting steps are dropped and version 4 is adopted whole. Neither 3 nor 4 appears among the
  // shown steps.
  await waitUntil(() => expect(seen.adopted.map(({ version }) => version)).toEqual([0, 4]))
  await playAnyStep()
  await waitUntil(() => expect(seen.steps).toEqual([1, 2, 5]))
})

test('a request that hangs doesn’t delay any steps', async () => {
  // Uses only the API, where a response can be held back.
  const match = await followUntilCurrent(createEventWire(fetchMatch))
  await scriptServer('hold', { on: 'GET /games/matches/:id' })
  // Not awaited, because it can't resolve while its response is held back.
  void match.resync()
  await scriptServer('held')
  await playAnyStep()
  // Far less than the ten seconds after which a read is given up, so the step can't owe its
  // arrival to a repeated read.
  await advanceTime(SECOND)
  expect(seen.steps).toEqual([1])
  await scriptServer('letGo')
})

test('steps made while the page is hidden are visible at once when it returns, and aren’t replayed', async () => {
  // The server plays for users who are known to be away, so this isn't reported.
  await followUntilCurrent(createEventWire(), 'away')
  setHidden(true)
  const listener = vi.fn()
  const unhear = onMatchEvents(listener)
  await playAnyStep()
  await playAnyStep()
  // Both events must have reached the page before it returns. The steps are then waiting in the
  // player, and this is the case in which replaying them would be possible.
  await waitUntil(() => expect(listener).toHaveBeenCalledTimes(2))
  unhear()
  setHidden(false)
  await waitUntil(() => expect(seen.adopted.map(({ version }) => version)).toEqual([0, 2]))
  expect(seen.steps).toEqual([])
})

test('while the socket is silent the API is used too, and a roll counts once', async () => {
  const match = await followUntilCurrent()
  await scriptServer('silence', { on: true })
  expect(await waitFor(match.performAction(async (version) => parseActionResponse(await ludoRoll(id, version))))).toBe(true)
  await waitUntil(() => expect(seen.steps).toEqual([1]))
  // The other player's steps are requested as long as no event reports them.
  await playAnyStep()
  await waitUntil(() => expect(seen.steps).toEqual([1, 2]))
  // The user's roll and one step by `playAnyStep` make version 2. A roll that was carried out
  // twice would have made it higher.
  expect((await fetchMatch(id)).version).toBe(2)
})

test('a match opens on a slow connection, where a response takes eight seconds', async () => {
  const readSlowly = async (match: number) => {
    // Stays below `MAX_READ_MS`, which is ten seconds. With a limit under eight, each read would
    // be cut off, and after five failures the match would be reported as unavailable.
    await pause(8 * SECOND)
    return fetchMatch(match)
  }
  startFollowing(createEventWire(readSlowly))
  await waitUntil(() => expect(seen.adopted).toHaveLength(1))
  expect(seen.failed).toBe(0)
})

test('an action whose first request hangs is repeated, and counts', async () => {
  const match = await followUntilCurrent()
  await scriptServer('silence', { on: true })
  await scriptServer('trouble', { on: API_ROLL, delayMs: MINUTE, drop: 'before' })
  expect(await waitFor(match.performAction(async (version) => parseActionResponse(await ludoRoll(id, version))))).toBe(true)
  expect((await fetchMatch(id)).version).toBe(1)
})

test('an action that the server got over the socket counts, although the phone then has no network for a while', async () => {
  const phone = { onLine: true }
  // Taken before the stub is installed. Inside the stub, the global name would refer to the stub
  // itself and call it endlessly.
  const { fetch } = globalThis
  vi.stubGlobal('navigator', phone)
  vi.stubGlobal('fetch', async (...request: Parameters<typeof fetch>) => {
    if (!phone.onLine) throw new TypeError('Failed to fetch')
    return fetch(...request)
  })
  const match = await followUntilCurrent()
  const done = match.performAction(async (version) => {
    // Must happen while the phone is online, since this request goes through the stubbed `fetch`
    // too.
    await scriptServer('silence', { on: true })
    const roll = ludoRoll(id, version)
    await apiRequest(`/games/ludo/matches/${id}/roll`, { method: 'POST', json: { version }, fireAndForget: true })
    phone.onLine = false
    return parseActionResponse(await roll)
  })
  // While offline, `performAction` can't learn from a read whether the roll counted. It must
  // neither give up nor report false before the network is back.
  await advanceTime(25 * SECOND)
  phone.onLine = true
  expect(await waitFor(done)).toBe(true)
})

test('an action whose response was lost stays pending until the match has been read again', async () => {
  let isOffline = false
  const unlessOffline =
    <Args extends unknown[], Reply>(ask: (...args: Args) => Promise<Reply>) =>
    async (...args: Args) => {
      if (isOffline) throw new TypeError('Failed to fetch')
      return ask(...args)
    }
  const wire = createEventWire(unlessOffline(fetchMatch))
  // Both ways of reading are cut off. Otherwise a poll could fetch step 1 through `readSince`, and
  // the action would no longer be uncertain.
  const match = await followUntilCurrent({ ...wire, readSince: unlessOffline(wire.readSince!) })
  await scriptServer('silence', { on: true })
  const roll = vi.fn(async (version: number) => {
    // The roll is really carried out, so the server is at version 1 while the screen stays at 0
    // and the caller sees only a network error.
    await ludoRoll(id, version)
    isOffline = true
    throw new TypeError('Failed to fetch')
  })
  const first = match.performAction(roll)
  await waitUntil(() => expect(isOffline).toBe(true))
  await match.resync()
  // Refused because the first action for version 0 is still pending. Sending again could repeat an
  // action that the server has already carried out.
  expect(await waitFor(match.performAction(roll))).toBe(false)
  expect(roll).toHaveBeenCalledOnce()
  // Cleared before the event, so that a read started by it already succeeds. It finds version 1,
  // which is above 0, and the first action resolves to true.
  isOffline = false
  dispatchEvent(new Event('online'))
  expect(await waitFor(first)).toBe(true)
})

test('without a socket a match opens, even after a server error, and its result arrives', async () => {
  await scriptServer('silence', { on: true })
  await scriptServer('cut')
  await scriptServer('trouble', { on: 'GET /games/matches/:id', status: 503 })
  // `followUntilCurrent` can't be used here, because it waits for the channel.
  startFollowing()
  await waitUntil(() => expect(seen.adopted).toHaveLength(1))
  // A 503 counts as a failed read and not as a refusal, which would have closed the match at once.
  // Fewer than five failures leave it opening until a read succeeds.
  expect([seen.failed, matchStatus(id)]).toEqual([0, 'opened'])
  await requestAsFriend(`/games/ludo/matches/${id}/leave`, {})
  await waitUntil(() => expect(isResultSeen()).toBe(true))
})

/** The user's presence, as the server knows it. */
async function fetchOwnPresence() {
  // Asks the server, because the follower's own idea of the presence wouldn't show whether a
  // report has arrived.
  const { players } = await syncMatch(id)
  return players.find(({ user }) => isMe(user?.id))?.presence
}

test('the others see when a player leaves the page and when they return', async () => {
  startFollowing()
  await waitForSocket()
  await waitUntil(async () => expect(await fetchOwnPresence()).toBe('here'))
  setHidden(true)
  await waitUntil(async () => expect(await fetchOwnPresence()).toBe('away'))
  setHidden(false)
  await waitUntil(async () => expect(await fetchOwnPresence()).toBe('here'))
})

test('a late report that the user is away is corrected, unless the server is meant to play for them', async () => {
  const match = await followUntilCurrent()
  // Bypasses the follower, as a delayed report would. The follower then sees `away` for a user it
  // regards as present, and corrects it.
  await setMatchAway('monch2', id, true)
  await waitUntil(async () => expect(await fetchOwnPresence()).toBe('here'))
  match.setAway(true)
  await waitUntil(async () => expect(await fetchOwnPresence()).toBe('away'))
  // The read passes the server's presence to the correction once more, which now has to leave
  // `away` as it is.
  await match.resync()
  expect(await fetchOwnPresence()).toBe('away')
})

test('the end of a match reaches its screen and the hub, even while the hub is loading', async () => {
  startFollowing()
  await waitForSocket()
  const letGo = server.standIn.hold('GET /games/active')
  void refreshGamesHub()
  // The hub's request must have arrived before the match ends, so that its response comes after
  // the end and could bring the match back.
  await waitFor(letGo.reached)
  await requestAsFriend(`/games/ludo/matches/${id}/leave`, {})
  await waitUntil(() => expect(isResultSeen()).toBe(true))
  letGo()
  await waitUntil(() => expect(gamesState().active).toEqual([]))
})

test('if the end of a match is reported without the result, the result is requested', async () => {
  await followUntilCurrent()
  await scriptServer('silence', { on: true })
  await requestAsFriend(`/games/ludo/matches/${id}/leave`, {})
  await scriptServer('silence', { on: false })
  // Makes sure that the result hasn't come some other way, so that what follows can be credited to
  // the event.
  expect(isResultSeen()).toBe(false)
  await waitUntil(async () => {
    // The socket may be reconnecting, because the silence was too long.
    await scriptServer('publish', { channel: matchChannel(id), event: 'match.settled', data: { match_id: id } })
    expect(isResultSeen()).toBe(true)
  })
})

test('the result is shown only after the whole match has been read, which says who has won', async () => {
  let isOffline = false
  const readMatch = vi.fn(async (match: number) => {
    if (isOffline) throw new TypeError('Failed to fetch')
    return fetchMatch(match)
  })
  await followUntilCurrent(createEventWire(readMatch))
  isOffline = true
  const before = readMatch.mock.calls.length
  await requestAsFriend(`/games/ludo/matches/${id}/leave`, {})
  await waitUntil(() => {
    dispatchEvent(new Event('online'))
    // Six failed reads are more than `MAX_READS_AT_END`, which is 3. Only successful reads count
    // towards that limit, so the reported result is still held back.
    expect(readMatch.mock.calls.length).toBeGreaterThan(before + 5)
  })
  expect(isResultSeen()).toBe(false)
  isOffline = false
  await waitUntil(() => expect(isResultSeen()).toBe(true))
})

test('a closed match is requested again until it has its result', async () => {
  let isSettled = false
  // Spreading `false` adds nothing, so the real result comes through once `isSettled` is true.
  // Until then the match looks over but has no result, which keeps another read due.
  const readMatch = async (match: number) => ({ ...(await fetchMatch(match)), ...(!isSettled && { result: null }) })
  const match = await followUntilCurrent({ ...createEventWire(readMatch), readSince: unanswered })
  await scriptServer('silence', { on: true })
  await requestAsFriend(`/games/ludo/matches/${id}/leave`, {})
  await scriptServer('silence', { on: false })
  // The silence swallowed the report of the end, so this read is what first shows the match as
  // over.
  await match.resync()
  expect(isResultSeen()).toBe(false)
  isSettled = true
  await waitUntil(() => expect(isResultSeen()).toBe(true))
})

test('a match that could not be read is requested again, although no further event asks for it', async () => {
  const readMatch = vi.fn(fetchMatch)
  await followUntilCurrent({ ...createEventWire(readMatch), readSince: unanswered })
  // Fails only the next read. `resync` still resolves, because a failed read is an outcome and not
  // an error, and the following poll reads again although the socket is working.
  readMatch.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  await followed!.resync()
  const before = readMatch.mock.calls.length
  await waitUntil(() => expect(readMatch.mock.calls.length).toBeGreaterThan(before))
})

test('a channel that is connected again ends the slow state', async () => {
  // Sets the slow state directly, in which a match is polled every 5 seconds instead of every 2.5.
  useNetQuality.setState({ rtt: 4000, slow: true })
  watchMatchChannel(id)
  await waitForSocket()
  expect(useNetQuality.getState().slow).toBe(false)
})
