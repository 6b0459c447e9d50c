import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause, SECOND } from '#/lib/time'
import { useBlocksStore } from '#/people/blocksStore'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { gameSettings, openMatch } from '../../../../dev/server/matches/matches'
import { giveUpSeat, openRoom, type Room, roomsOf, startRoom, takeSeat } from '../../../../dev/server/matches/rooms'
import { createInvite, invitesTo } from '../../../../dev/server/routes/invites'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { userCard } from '../../../../dev/server/town/card'
import type { User } from '../../../../dev/server/world'
import { startClock } from '../../../../dev/walk/clock'
import { useGamesHub } from '../hub/hubStore'
import { refreshGamesHub, refreshRooms } from '../hub/refreshHub'
import { openTablesOfMine } from '../hub/rooms'
import { fetchMatch } from '../match/matchCalls'
import { markMatchPlaying } from '../match/playedMatch'
import { acceptGameInvite } from '../rooms/inviteCalls'
import { useGameInvitesSent } from '../rooms/invitesSentStore'
import { announceMatch } from './announceMatch'
import { createRematch, FRIENDS_MS, REMATCH_MS, type RematchSetup, TOGETHER_MS } from './rematch'
import { useWaitedMatches } from './waitedMatches'

/** Calls arrive over the socket, which doesn't exist for tests in Node. */
let hearCall: (matchId: number, userId: number, code: string) => void
// The rest of the module stays real. `hearCall` is assigned only when something subscribes, not
// while the mock is built, so it doesn't matter that the mock is set up before the variable
// exists.
vi.mock(import('../match/matchEvents'), async (original) => ({
  ...(await original()),
  // Each subscription replaces the one before, and unsubscribing does nothing. A test can
  // therefore reach only the rematch that subscribed last.
  onTableCall: (listener) => {
    hearCall = listener
    return () => {}
  },
}))

const server = standInForTests()
/**
 * `callFromTable` and `sentCalls` use this id even if a test gives `endMatch` another match, so
 * they don't fit such a test.
 */
const MATCH = 7
const enter = vi.fn()
let me: User
let reza: User
let other: Person
/**
 * Does nothing at first, so that the cleanup also works after a test that fails before `endMatch`.
 */
let stopRematch = () => {}

/**
 * `setup` overrides the defaults, which describe a chess match against Reza. `stopRematch` holds
 * just the newest rematch, so a test that calls this twice has to stop the first one itself.
 */
function endMatch(setup: Partial<RematchSetup> = {}) {
  const rematch = createRematch({ game: 'chess', match: MATCH, others: [other], openMatch: enter, ...setup })
  stopRematch = rematch.watchForRematch()
  return { now: rematch.store.getState, again: rematch.requestRematch, leave: rematch.cancelRematch }
}
/** Tables where one of the two players sits. */
const rooms = () => roomsOf(server.standIn).filter(({ players }) => players.includes(me.id) || players.includes(reza.id))
/**
 * The state comes first, then the players in the order in which they sat down. `['started',
 * reza.id, me.id]` means that Reza opened the table and the user joined. A closed table drops out
 * of the list.
 */
const tables = () => rooms().map(({ players, state }) => [state, ...players])
const openPrivate = (host: User, game = 'chess') => openRoom(server.standIn, host, game, { isPrivate: true })
/**
 * The host is the caller, so the table must still have a player when this runs.
 */
const callFromTable = ({ players, code }: Room) => hearCall(MATCH, players[0]!, code)
/** The codes that the user has sent through the match. */
const sentCalls = () =>
  server.standIn.calls.flatMap(({ path, body }) => (path === `/games/matches/${MATCH}/react` ? [(body as { emoji: string }).emoji] : []))

/** Waiting times pass only when a test advances the clock, or during `vi.waitFor`. */
const fakeTimers = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

beforeEach(async () => {
  // Without a socket, all data comes from the API.
  vi.stubGlobal('WebSocket', { OPEN: 1 })
  me = await server.signIn()
  reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  other = toPersonCached(userCard(server.standIn.world, reza, me))!
  // `true` replaces the whole state instead of merging it. Otherwise tables and invitations from
  // the previous test would still look current.
  useGamesHub.setState(useGamesHub.getInitialState(), true)
  // Many tests expect exactly one opened match, so calls from earlier tests mustn't count.
  enter.mockClear()
})
afterEach(() => {
  // Comes before the return to real timers, so that timers set on a fake clock are cleared on that
  // same clock.
  stopRematch()
  vi.useRealTimers()
})

test('the first player who wants a rematch waits at a private table with the same settings and calls the other one, and the match opens when they join', async () => {
  const saveMatchKind = vi.fn(async () => 'rapid')
  const { now, again } = endMatch({ saveMatchKind })
  again()
  // The second tap comes while the first is still being handled. It must neither save the settings
  // again nor open a second table, hence one save and one table below.
  again()
  await vi.waitFor(() => expect(tables()).toEqual([['open', me.id]]))
  expect([now().step, saveMatchKind.mock.calls.length, rooms()[0]!.private]).toEqual(['waiting', 1, true])
  await vi.waitFor(() => expect(sentCalls()).toContain(`say:table:${rooms()[0]!.code}`))
  // Reza sits down on the server alone. The user's side learns of it, and of the match that this
  // starts, through the refresh.
  takeSeat(server.standIn, rooms()[0]!, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ game: 'chess' })))
})

test('a user who is called to a rematch sees this at the end of the match, and accepts with one tap', async () => {
  const { now, again } = endMatch()
  const room = openPrivate(reza)
  // The first two calls must be ignored: one comes from a stranger, the other from a table for
  // another game. Reza is the host of the football table too, so `askedBy` can't tell them apart,
  // but the id of the opened match can.
  callFromTable(openPrivate(server.standIn.world.addUser()))
  callFromTable(openPrivate(reza, 'football'))
  callFromTable(room)
  await vi.waitFor(() => expect(now()).toMatchObject({ step: 'asked', askedBy: { id: reza.id } }))
  again()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: room.match })))
})

test('an opponent who no longer calls isn’t shown as waiting', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] })
  const { now } = endMatch()
  callFromTable(openPrivate(reza))
  await expect.poll(() => now().step).toBe('asked')
  // After 6 seconds the call still counts, after 12 it no longer does. The limit may lie anywhere
  // between, as long as an opponent who keeps calling renews it in time.
  vi.advanceTimersByTime(6000)
  expect(now().step).toBe('asked')
  vi.advanceTimersByTime(6000)
  expect(now()).toMatchObject({ step: 'idle', askedBy: null })
})

test('a player whom the user has blocked since isn’t shown as waiting', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] })
  const { now } = endMatch()
  callFromTable(openPrivate(reza))
  await expect.poll(() => now().step).toBe('asked')
  useBlocksStore.getState().block(reza.id)
  // Three seconds are too short for the call to expire, as the test above shows, so it must be the
  // block that ends the question.
  vi.advanceTimersByTime(3000)
  expect(now()).toMatchObject({ step: 'idle', askedBy: null })
})

test('at the end of a match, invitations are requested without the socket, but not in the background', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const page = Object.assign(new EventTarget(), { hidden: true })
  vi.stubGlobal('document', page)
  endMatch()
  // Drops the requests made so far, so that the empty list below speaks only for the time in the
  // background.
  server.standIn.calls.length = 0
  vi.advanceTimersByTime(9000)
  // `setTimeout` isn't faked here, so this is a real pause. It gives a wrongly sent request time
  // to reach the server before the list is checked.
  await pause(50)
  expect(server.standIn.calls).toEqual([])
  // No `visibilitychange` event is sent. The next turn of the interval has to read the new value
  // by itself.
  page.hidden = false
  vi.advanceTimersByTime(3000)
  await vi.waitFor(() => expect(server.standIn.calls).toContainEqual(expect.objectContaining({ path: '/games/invites' })))
  // The watch ends while the stubbed page still exists. The empty function then keeps `afterEach`
  // from stopping it again once the page is gone.
  stopRematch()
  stopRematch = () => {}
  vi.stubGlobal('document', undefined)
})

test('the opponent’s public table doesn’t mean that they want a rematch, but an invitation does', async () => {
  // This invitation to another game must neither count as a wish for a rematch nor be used up. At
  // the end it is still there, while the one to chess has been accepted.
  createInvite(server.standIn, reza, me, 'football')
  await refreshGamesHub()
  const { now, again } = endMatch()
  openRoom(server.standIn, reza, 'chess')
  await refreshGamesHub()
  expect(now().step).toBe('idle')
  createInvite(server.standIn, reza, me, 'chess')
  await refreshGamesHub()
  expect(now()).toMatchObject({ step: 'asked', askedBy: { id: reza.id } })
  again()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ game: 'chess' })))
  expect(invitesTo(server.standIn.world, me)).toMatchObject([{ game: 'football' }])
})

test('another running match with the same player doesn’t replace the end screen', async () => {
  // The second player fills the table, so a separate match with Reza is already running, and the
  // refresh makes it known before the end screen appears.
  takeSeat(server.standIn, openRoom(server.standIn, reza, 'chess'), me)
  await refreshRooms()
  const { again } = endMatch()
  again()
  await vi.waitFor(() => expect(openTablesOfMine()).toHaveLength(1))
  // The table of the other match has started, so the open one must be the table for the rematch.
  const table = rooms().find(({ state }) => state === 'open')!
  takeSeat(server.standIn, table, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalled())
  expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: table.match }))
})

test('another match with the same player that began during the last one doesn’t replace the result, and the user is asked', async () => {
  const endLast = markMatchPlaying(await fetchMatch(openMatch(server.standIn, 'chess', [me, reza]).id))
  const other = await fetchMatch(openMatch(server.standIn, 'chess', [me, reza]).id)
  announceMatch(other)
  endMatch()
  // The rematch is already watching when the last match ends and the other one is released. It
  // could take that match for its own, so this order is what puts it to the test.
  endLast(true)
  await vi.waitFor(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: other.id }))
  expect(enter).not.toHaveBeenCalled()
})

test('if both players have opened a table, the newer one is closed', async () => {
  const { again } = endMatch()
  // Reza's table is opened before the user's tap and is therefore the older one. Both sides have
  // to choose by the same rule, or each would leave for the other's table.
  const room = openPrivate(reza)
  again()
  await vi.waitFor(() => expect(openTablesOfMine()).toHaveLength(1))
  callFromTable(room)
  await vi.waitFor(() => expect(enter).toHaveBeenCalledOnce())
  await vi.waitFor(() => expect(tables()).toEqual([['started', reza.id, me.id]]))
})

test('a user who wants a rematch on two phones doesn’t go to a newer table of the opponent, who joins the older one', async () => {
  const { again } = endMatch()
  // From old to new, the tables are the one on the other phone, Reza's, and the one that `again`
  // opens here. The oldest wins, so the user stays away from Reza's table.
  const onOtherPhone = openPrivate(me)
  await refreshRooms()
  const friendRoom = openPrivate(reza)
  again()
  await vi.waitFor(() => expect(openTablesOfMine()).toHaveLength(2))
  callFromTable(onOtherPhone)
  callFromTable(friendRoom)
  // The lookup of Reza's code proves that his call was handled. Without this wait, the last check
  // could pass merely because nothing had happened yet.
  await vi.waitFor(() => expect(server.standIn.calls.some(({ path }) => path.endsWith(friendRoom.code))).toBe(true))
  takeSeat(server.standIn, onOtherPhone, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: onOtherPhone.match })))
  expect(friendRoom.players).toEqual([reza.id])
})

test('if the match begins while the user’s table is still being created, that table closes', async () => {
  const letGo = server.standIn.hold('POST /games/rooms')
  const { again } = endMatch()
  again()
  // The server has received the request, but its response is held back. The table exists there
  // before the user's side knows its id, so it can't be closed until `letGo`.
  await letGo.reached
  announceMatch(await fetchMatch(openMatch(server.standIn, 'chess', [reza, me]).id))
  expect(enter).toHaveBeenCalledOnce()
  expect(tables()).toEqual([['open', me.id]])
  letGo()
  await vi.waitFor(() => expect(tables()).toEqual([]))
})

test('a user who has invited the opponent also accepts the opponent’s earlier or later invitation', async () => {
  fakeTimers()
  const { now, again } = endMatch()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  // The invitation follows after half of the waiting time, if the opponent hasn't come by then.
  vi.advanceTimersByTime(REMATCH_MS / 2)
  await expect.poll(() => now().invited).toBe(true)
  // The user has already said that they want to play, so Reza's invitation is accepted without
  // another tap.
  createInvite(server.standIn, reza, me, 'chess')
  await refreshGamesHub()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ game: 'chess' })))
})

test('the table where the user waits for a rematch stays open when a match of another game begins', async () => {
  const { again } = endMatch()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  const elsewhere = openPrivate(me, 'football')
  await refreshRooms()
  announceMatch(await fetchMatch(openMatch(server.standIn, 'nard', [reza, me]).id))
  // The football table shows that the new match does close the user's other tables, so the rematch
  // table stays open as an exception and not because nothing was closed.
  await vi.waitFor(() => expect(elsewhere.state).toBe('closed'))
  expect(tables()).toEqual([['open', me.id]])
})

test.each([
  ['an opponent who has left the end of the match is invited', false],
  ['an opponent who was invited recently isn’t invited again', true],
])('%s, and the user waits for the full time', async (_, isInvited) => {
  fakeTimers()
  // Placed directly on the server, so the user's side doesn't know of it. It still sends its own
  // invitation and learns of the `cooldown` from the refusal.
  if (isInvited) createInvite(server.standIn, me, reza, 'chess')
  const { now, again } = endMatch()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  vi.advanceTimersByTime(REMATCH_MS / 2)
  await expect.poll(() => server.standIn.calls.filter(({ path, method }) => path === '/games/invites' && method === 'POST')).toHaveLength(1)
  await expect.poll(() => now()).toMatchObject({ step: 'waiting', invited: !isInvited, refused: isInvited ? 'cooldown' : null })
  expect(invitesTo(server.standIn.world, reza)).toMatchObject([{ from: me.id, game: 'chess' }])
  // The two halves add up to `REMATCH_MS`. The refusal at half time hasn't shortened the wait,
  // because the call did reach the opponent.
  vi.advanceTimersByTime(REMATCH_MS / 2)
  expect(now().step).toBe('over')
  await expect.poll(() => tables()).toEqual([])
})

test('after a daily game, the opponent is invited at once, with its settings', async () => {
  fakeTimers()
  // The invitation carries the settings stored on the server. It can show `daily` only if they
  // were saved before it was sent.
  const saveMatchKind = async () => (gameSettings(server.standIn.world, me, 'chess').tc = 'daily')
  const { again, leave } = endMatch({ isDaily: true, saveMatchKind })
  again()
  await expect.poll(() => invitesTo(server.standIn.world, reza)).toMatchObject([{ from: me.id, settings: { tc: 'daily' } }])
  leave()
  // Leaving gives up the wait but doesn't take the invitation back.
  expect(invitesTo(server.standIn.world, reza)).toHaveLength(1)
})

test('a user who has invited the opponent recently can play again, and isn’t told that no invitation follows as long as none is due', async () => {
  // Sent through the user's own store, so this side knows of it beforehand, even though it was for
  // another game. The refusal must still stay hidden right after the tap.
  await useGameInvitesSent.getState().send(reza.id, 'football')
  const { now, again } = endMatch()
  again()
  expect(now()).toMatchObject({ step: 'waiting', refused: null })
  await expect.poll(openTablesOfMine).toHaveLength(1)
  takeSeat(server.standIn, rooms()[0]!, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledOnce())
})

test.each([
  ['the opponent is invited at once', false, { step: 'waiting', invited: true }],
  ['the user doesn’t wait for an opponent who can’t be invited either', true, { step: 'over', refused: 'cooldown' }],
])('if the server doesn’t pass on calls, %s', async (_, isInvited, then) => {
  if (isInvited) createInvite(server.standIn, me, reza, 'chess')
  // Fails nine times, so that repeated calls are lost as well. With real timers, the expected
  // state has to come long before half of the waiting time is over.
  server.standIn.trouble({ on: 'POST /games/matches/:id/react', status: 422, body: { error: 'validation' }, times: 9 })
  const { now, again } = endMatch()
  again()
  await expect.poll(now).toMatchObject({ ...then, uncalled: true })
})

test('a user whose invitation the opponent’s settings forbid still waits for them, because the call has reached them', async () => {
  fakeTimers()
  server.standIn.trouble({ on: 'POST /games/invites', status: 403, body: { error: 'blocked' } })
  const { now, again } = endMatch()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  vi.advanceTimersByTime(REMATCH_MS / 2)
  // Unlike in the test above, the call got through, so a refused invitation is no reason to stop
  // waiting.
  await expect.poll(() => now()).toMatchObject({ step: 'waiting', invited: false, refused: 'blocked' })
  takeSeat(server.standIn, rooms()[0]!, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledOnce())
})

test('after a while, a table for four becomes public, and the players who are already there move together', async () => {
  const toTable = vi.fn()
  fakeTimers()
  endMatch({ game: 'monch', toTable }).again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  // Keeps hold of the private table, which is gone from `rooms()` once the user has moved.
  const [first] = rooms()
  vi.advanceTimersByTime(TOGETHER_MS)
  await vi.waitFor(() => expect(toTable).toHaveBeenCalledOnce())
  const [next] = rooms()
  expect([first!.private, next!.private, toTable.mock.calls]).toEqual([true, false, [[next!.id]]])
  await expect.poll(() => tables()).toEqual([['open', me.id]])
  // After the move, the public table belongs to the next screen, so stopping the rematch mustn't
  // close it.
  stopRematch()
  expect(tables()).toEqual([['open', me.id]])

  // A player who is waiting with them follows.
  endMatch({ game: 'monch', toTable }).again()
  // One is the public table from the first part, the other the new private one.
  await expect.poll(() => openTablesOfMine()).toHaveLength(2)
  const friendRoom = openRoom(server.standIn, reza, 'monch')
  callFromTable(friendRoom)
  await vi.waitFor(() => expect(toTable).toHaveBeenLastCalledWith(friendRoom.id))
})

test('friends who have played at a private table keep the next one to themselves for longer, also if it then opens slowly', async () => {
  const toTable = vi.fn()
  const last = openPrivate(reza, 'monch')
  startRoom(server.standIn, last)
  // The user joins the running match, and gets no event about its table.
  await acceptGameInvite(createInvite(server.standIn, reza, me, 'monch').id)
  fakeTimers()
  endMatch({ game: 'monch', match: last.match, others: [other, { ...other, id: 0 }], toTable }).again()
  const openRooms = () => rooms().filter((room) => room.state === 'open')
  await expect.poll(() => openTablesOfMine()).toHaveLength(1)
  vi.advanceTimersByTime(TOGETHER_MS)
  // If a public table opened now, it would be there before this response.
  await refreshRooms()
  expect(openRooms()).toMatchObject([{ private: true }])
  const letGo = server.standIn.hold('POST /games/rooms')
  // Together with the step above, this makes exactly `FRIENDS_MS`, when the request for the public
  // table goes out. The next step brings the total to `REMATCH_MS` while the response is still
  // held, and the move must happen all the same.
  vi.advanceTimersByTime(FRIENDS_MS - TOGETHER_MS)
  await letGo.reached
  vi.advanceTimersByTime(REMATCH_MS - FRIENDS_MS)
  letGo()
  await vi.waitFor(() => expect(toTable).toHaveBeenCalledOnce())
  await expect.poll(openRooms).toMatchObject([{ private: false }])
})

test('players at one table stay together when the host opens a public table', async () => {
  const toTable = vi.fn()
  fakeTimers()
  const { now, again } = endMatch({ game: 'monch', toTable })
  const first = openPrivate(reza, 'monch')
  callFromTable(first)
  await vi.waitFor(() => expect(now().step).toBe('asked'))
  again()
  await vi.waitFor(() => expect(first.players).toEqual([reza.id, me.id]))
  await expect.poll(openTablesOfMine).toHaveLength(1)
  // The user is a guest here. When the time is up, they stay with the host instead of opening a
  // public table of their own.
  vi.advanceTimersByTime(TOGETHER_MS)
  expect(tables()).toEqual([['open', reza.id, me.id]])
  // The call to the public table may be lost.
  const next = openRoom(server.standIn, reza, 'monch')
  // Reza opens the public table first and then leaves the old one. The user finds it through the
  // list of rooms alone, as no call is sent.
  giveUpSeat(server.standIn, first, reza)
  await refreshRooms()
  vi.advanceTimersByTime(TOGETHER_MS)
  await vi.waitFor(() => expect(toTable).toHaveBeenCalledExactlyOnceWith(next.id))
  await expect.poll(() => tables()).toEqual([['open', reza.id, me.id]])
})

test('players who open public tables at the same time meet at the oldest', async () => {
  const toTable = vi.fn()
  fakeTimers()
  endMatch({ game: 'monch', toTable }).again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  // Neither the call to it nor the event has arrived.
  const friendRoom = openRoom(server.standIn, reza, 'monch')
  vi.advanceTimersByTime(TOGETHER_MS)
  await vi.waitFor(() => expect(toTable).toHaveBeenCalledExactlyOnceWith(friendRoom.id))
  await expect.poll(() => tables()).toEqual([['open', reza.id, me.id]])
})

test('a public table of the others that has filled up meanwhile doesn’t keep the user from opening one', async () => {
  const toTable = vi.fn()
  const friendRoom = openRoom(server.standIn, reza, 'monch')
  await refreshRooms()
  // From here on the list can't be refreshed, so the user's side still believes that Reza's table
  // has free seats. Three more players fill it to four.
  server.standIn.trouble({ on: 'GET /games/rooms', status: 503, times: 99 })
  for (let seat = 0; seat < 3; seat++) takeSeat(server.standIn, friendRoom, server.standIn.world.addUser())
  fakeTimers()
  endMatch({ game: 'monch', toTable }).again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  vi.advanceTimersByTime(TOGETHER_MS)
  await vi.waitFor(() => expect(toTable).toHaveBeenCalledOnce())
  await expect.poll(() => tables()).toContainEqual(['open', me.id])
})

test('a late response about the table where the user already sits doesn’t take their seat', async () => {
  const friendRoom = openPrivate(reza, 'monch')
  endMatch({ game: 'monch' }).again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  const letGo = server.standIn.hold('GET /games/rooms/code/:code')
  // Two calls lead to two lookups of the same code. The user sits down after one, and the other is
  // answered when they already have the seat.
  for (let call = 0; call < 2; call++) callFromTable(friendRoom)
  await expect.poll(() => friendRoom.players).toEqual([reza.id, me.id])
  letGo()
  await pause(100)
  expect(friendRoom.players).toEqual([reza.id, me.id])
})

test('calls that are answered while the user moves to the table don’t take them away from it again', async () => {
  const { advanceTime } = startClock(Date.now(), server.isAnswering)
  const friendRoom = openPrivate(reza, 'monch')
  endMatch({ game: 'monch' }).again()
  await advanceTime(SECOND)
  server.standIn.trouble({ on: 'POST /games/rooms/:id/join', status: 409, delayMs: SECOND })
  for (let call = 0; call < 3; call++) {
    // The lookups are delayed by 0, 250 and 500 ms and the join by 1,000 ms, so the second and
    // third answers arrive in the middle of the move.
    server.standIn.trouble({ on: 'GET /games/rooms/code/:code', delayMs: call * 250 })
    callFromTable(friendRoom)
  }
  await advanceTime(5 * SECOND)
  expect(friendRoom.players).toEqual([reza.id, me.id])
})

test('the seat is free in the background, and the wait continues after the return', async () => {
  const page = Object.assign(new EventTarget(), { hidden: false })
  vi.stubGlobal('document', page)
  const setVisible = (shown: boolean) => {
    // Set before the event, because listeners read `hidden` when it fires.
    page.hidden = !shown
    page.dispatchEvent(new Event('visibilitychange'))
  }
  const { now, again } = endMatch()
  again()
  await vi.waitFor(() => expect(openTablesOfMine()).toHaveLength(1))
  setVisible(false)
  await vi.waitFor(() => expect(tables()).toEqual([]))
  const friendRoom = openPrivate(reza)
  callFromTable(friendRoom)
  await vi.waitFor(() => expect(server.standIn.calls.some(({ path }) => path.endsWith(friendRoom.code))).toBe(true))
  // The call was looked up in the background, but the user takes no seat while they can't see the
  // table. It is remembered and used after the return.
  expect([now().step, friendRoom.players]).toEqual(['waiting', [reza.id]])
  setVisible(true)
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: friendRoom.match })))
  stopRematch()
  stopRematch = () => {}
  vi.stubGlobal('document', undefined)
})

test('a user who prefers another opponent has left the table before the next screen searches for one', async () => {
  const { now, again, leave } = endMatch({ game: 'monch2' })
  again()
  await expect.poll(() => openTablesOfMine()).toHaveLength(1)
  leave()
  // Checked without waiting: the user's own list must be empty at once, or the next screen would
  // still find this table. The server follows a little later.
  expect([now().step, openTablesOfMine()]).toEqual(['idle', []])
  await expect.poll(() => tables()).toEqual([])
})
