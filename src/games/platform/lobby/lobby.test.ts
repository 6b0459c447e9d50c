import { afterAll, afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { storeTokens } from '#/core/session/tokens'
import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { useBlocksStore } from '#/people/blocksStore'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { gameSettings, matchById, matchCard, openMatch, playAction } from '../../../../dev/server/matches/matches'
import { queuesOf, searchMatch } from '../../../../dev/server/matches/queue'
import { openRoom, type Room, roomsOf, takeSeat } from '../../../../dev/server/matches/rooms'
import { acceptInvite, invitesTo } from '../../../../dev/server/routes/invites'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { startClock } from '../../../../dev/walk/clock'
import { useGamesHub } from '../hub/hubStore'
import { refreshGamesHub, refreshRooms } from '../hub/refreshHub'
import { openTablesOfMine } from '../hub/rooms'
import type { GameMatch } from '../match/gameMatch'
import { fetchMatch, leaveMatch } from '../match/matchCalls'
import { markMatchPlaying } from '../match/playedMatch'
import { sendGameInvite } from '../rooms/inviteCalls'
import { fetchRoom, joinRoom, leaveRoom } from '../rooms/roomCalls'
import { announceMatch, declineMatch, openWantedMatch, registerMatchOpener, watchForMatches } from './announceMatch'
import { createLobby, type LobbySetup } from './lobby'
import { parseLobbyAddress } from './lobbyAddress'
import { hasWaitedAt, matchStatus, noteOpened, useWaitedMatches } from './waitedMatches'

const server = standInForTests()
/**
 * The clock is handed server.isAnswering, so the server has to be created first.
 */
const { advanceTime, sleep, waitFor, waitUntil, stop } = startClock(Date.now(), server.isAnswering)
afterAll(stop)
const go = vi.fn()
let me: User
let reza: User
let lobby: ReturnType<typeof createLobby>
/**
 * Starts as a function that does nothing, so that openLobby and afterEach can call it without
 * checking whether a lobby has been opened yet.
 */
let closeLobby = () => {}

/**
 * Closes the previous lobby before it opens the next, so a second call within a test means that
 * the user left the screen and came back. Entries in setup override the default game. It returns
 * the getter of this lobby's store, not a snapshot: state() gives current values on each call, but
 * it stays bound to this lobby even after the variable lobby points to a newer one.
 */
function openLobby(query = '', setup: Partial<LobbySetup> = {}) {
  closeLobby()
  lobby = createLobby({ game: 'football', ...setup }, parseLobbyAddress(query), 'entry', go)
  closeLobby = lobby.open()
  return lobby.store.getState
}
/**
 * Compares the recorded path exactly. Tests therefore pass real ids here, such as
 * /games/matches/12, whereas trouble and hold take patterns like /games/matches/:id.
 */
const countCalls = (path: string, method: string) =>
  server.standIn.calls.filter((call) => call.path === path && call.method === method).length
/**
 * Selects by seat, not by who opened the table. The result can include tables of others that the
 * user has joined, and closed ones too, so tests that care about open tables filter by state as
 * well.
 */
const ownRooms = () => roomsOf(server.standIn).filter(({ players }) => players.includes(me.id))

beforeEach(async () => {
  // Without a socket, all data comes from the API.
  vi.stubGlobal('WebSocket', { OPEN: 1 })
  // Tables of other tests.
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  me = await waitFor(server.signIn())
  reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  // The second argument replaces the whole state instead of merging, so nothing that an earlier
  // test put in the hub remains.
  useGamesHub.setState(useGamesHub.getInitialState(), true)
  // This call merges: asked and begun are cleared, and the other fields of the store keep what
  // they had.
  useWaitedMatches.setState({ asked: null, begun: {} })
  go.mockClear()
})
// The arrow function matters, because closeLobby is reassigned by openLobby. Passing closeLobby
// itself would register the initial function that does nothing, and lobbies would stay open
// between tests.
afterEach(() => closeLobby())

test('a search ends with the first available opponent, and a later match changes nothing', async () => {
  // Reza is in the queue before the lobby opens, so the user's search has an opponent to find.
  searchMatch(server.standIn, reza, 'football')
  const state = openLobby()
  lobby.search()
  expect(state()).toMatchObject({ mode: 'queue', folded: false })
  await waitUntil(() => expect(state()).toMatchObject({ mode: 'idle', drawn: true, found: { game: 'football' } }))
  const { found } = state()
  await lobby.join(openRoom(server.standIn, reza, 'football').id)
  // Compares by identity. The join above begins a second football match with Reza, and the first
  // one must still be the very same object in the store.
  expect(state().found).toBe(found)
})

test('a failed request doesn’t end a search, but a refusal and a cup that isn’t open do', async () => {
  // The 503 applies to a limited number of requests. The search stays in mode queue with cutOff
  // set and repeats its request, which is how it can still find Reza, who starts searching only
  // after the failure.
  server.standIn.trouble({ on: 'POST /games/football/queue', status: 503 })
  const state = openLobby()
  lobby.search()
  await waitUntil(() => expect(state()).toMatchObject({ mode: 'queue', cutOff: true }))
  searchMatch(server.standIn, reza, 'football')
  await waitUntil(() => expect(state().found).not.toBeNull())

  // Unlike the 503, a 403 is an answer: repeating the request would bring the same refusal, so the
  // search ends with a notice.
  server.standIn.trouble({ on: 'POST /games/football/queue', status: 403 })
  const refused = openLobby()
  lobby.search()
  await waitUntil(() => expect(refused()).toMatchObject({ mode: 'idle', notice: 'failure.refused' }))

  // When a cup refuses, cupId also goes back to null, so the lobby is no longer tied to that cup.
  const inCup = openLobby('?cup=77')
  lobby.search()
  await waitUntil(() => expect(inCup()).toMatchObject({ mode: 'idle', cupId: null, notice: 'lobby.cup.refused' }))
})

test.each([
  ['leads back to it if it still runs', false],
  ['goes on if the user has resigned it', true],
])('a search for which the server returns a match where the user has been %s', async (_, isResigned) => {
  await refreshGamesHub()
  const known = openMatch(server.standIn, 'football', [me, reza])
  // The card is copied before the user resigns. The prepared queue response below therefore shows
  // the match as it was then, even in the case where the user has left it in the meantime.
  const data = structuredClone(matchCard(server.standIn.world, known, me))
  // Marks the match as one whose screen the user has already seen, which is what the title means
  // by a match where the user has been.
  noteOpened(known.id)
  if (isResigned) playAction(server.standIn, me, known.id, 'leave', {})
  server.standIn.trouble({ on: 'POST /games/football/queue', status: 200, body: { status: 'matched', data } })
  await advanceTime(SECOND)
  const state = openLobby()
  lobby.search()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
  // After a resignation the returned match has to be passed over and the search repeated. Reza
  // joins the queue so that the repeated request has a different match to offer; without him found
  // would stay null.
  if (isResigned) searchMatch(server.standIn, reza, 'football')
  await waitUntil(() => expect(state().found).not.toBeNull())
  // Both cases end with a match. Without a resignation its id is that of the known match; with
  // one, it has to be another id.
  expect(state().found!.id === known.id).toBe(!isResigned)
})

test('a search that is cancelled while its request is pending is also cancelled on the server', async () => {
  // The request reaches the server and is recorded, but its response waits until letGo is called.
  // That is why the count below can reach 1 while the lobby still has no answer.
  const letGo = server.standIn.hold('POST /games/football/queue')
  openLobby()
  lobby.search()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
  lobby.stopSearch()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'DELETE')).toBe(1))
  await letGo()
  // One DELETE goes out at the moment of cancelling. The second follows the late response, because
  // the pending POST could have put the user in the queue after the first DELETE was handled.
  await waitUntil(() => expect(countCalls('/games/football/queue', 'DELETE')).toBe(2))
})

// Reza is already waiting, so the held POST produces a match that the lobby hears about after
// stopSearch. It must then show up as asked in useWaitedMatches, and found must stay null, because
// the user no longer expects to be taken to a match.
test('if an opponent was found despite the cancellation, the user is asked instead of taken there', async () => {
  searchMatch(server.standIn, reza, 'football')
  const letGo = server.standIn.hold('POST /games/football/queue')
  const state = openLobby()
  lobby.search()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
  lobby.stopSearch()
  await letGo()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ game: 'football' }))
  expect(state().found).toBeNull()
})

test('a table for a friend stays open until the friend joins, even while the user is elsewhere', async () => {
  openLobby()
  await lobby.openTable()
  const [room] = ownRooms()
  expect(lobby.store.getState().table).toMatchObject({ id: room!.id, code: room!.code })

  // Opening a second lobby closes the first, yet the table is there at once, without a request
  // being awaited. It is folded because the user came back to the lobby and did not just ask for
  // the table.
  const back = openLobby()
  expect(back()).toMatchObject({ mode: 'table', folded: true, table: { id: room!.id } })
  takeSeat(server.standIn, room!, reza)
  await refreshRooms()
  // drawn is false here, while the match from the queue in the first test has drawn set to true:
  // the opponent is a friend who came to the table, not somebody the search drew.
  await waitUntil(() => expect(back()).toMatchObject({ mode: 'idle', drawn: false, found: { id: room!.match } }))
})

test('a table that waits for a friend keeps its kind of match, even if the user searches for another one meanwhile', async () => {
  const settings = gameSettings(server.standIn.world, me, 'chess')
  let tc = 'daily'
  // Plays the part of saving the settings: it writes the current kind into the server's settings
  // and returns it. The value is read at the time of the call, so the table is made with daily,
  // and the restarted search further down saves bullet.
  const setup: Partial<LobbySetup> = { game: 'chess', saveMatchKind: async () => Object.assign(settings, { tc }).tc }
  openLobby('', setup)
  await lobby.openTable()
  tc = 'bullet'
  lobby.restartSearch()
  const state = openLobby('', setup)
  expect(state().table).toMatchObject({ kind: 'daily' })
  // The kind is also stored, not just held in memory, so it can outlast the lobby that opened the
  // table.
  expect(localStorage.getItem('kv.waitedAt')).toContain('daily')
  takeSeat(server.standIn, ownRooms()[0]!, reza)
  await refreshRooms()
  await waitUntil(() => expect(state().found).not.toBeNull())
  expect(state().found!.board).toMatchObject({ tc: 'daily' })
})

test('a user who leaves a table on one phone no longer waits there on another', async () => {
  const room = openRoom(server.standIn, reza, 'monch')
  const state = openLobby(`?room=${room.id}`, { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state().table).toMatchObject({ id: room.id }))
  // Takes the seat away on the server without a request from this client, as leaving on another
  // phone would. The lobby notices at the next reading of the list and explains it with a notice.
  room.players = [reza.id]
  await refreshRooms()
  expect(state()).toMatchObject({ mode: 'idle', table: null, notice: 'lobby.table.left' })
})

test('a match that doesn’t exist is requested twice, however often the lists are read', async () => {
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  watchForMatches()
  await refreshRooms()
  // The 404 is set to repeat 99 times, so the limit of two requests must come from the client.
  // After the second one it gives up and the match counts as listed.
  server.standIn.trouble({ on: 'GET /games/matches/:id', status: 404, times: 99 })
  takeSeat(server.standIn, table, reza)
  await refreshRooms()
  await waitUntil(() => expect(matchStatus(table.match!)).toBe('listed'))
  // These readings name the same missing match three more times. None of them may start another
  // request, so the count remains 2.
  for (let reads = 0; reads < 3; reads++) await fetchRoom(table.id)
  expect(countCalls(`/games/matches/${table.match}`, 'GET')).toBe(2)
})

test('a user who leaves their table elsewhere on this phone isn’t told that it has closed', async () => {
  const state = openLobby()
  await lobby.openTable()
  // Calls leaveRoom directly instead of lobby.leaveTable. The lobby learns of it through shared
  // state, and shows no notice because the departure came from this phone; compare the notice
  // lobby.table.left when the seat was lost on another one.
  await leaveRoom(state().table!.id)
  expect(state()).toMatchObject({ mode: 'idle', table: null, notice: null })
})

test.each([
  ['gets no response', 503],
  ['comes before the server can find the match', 404],
])('if a friend joins while the user is elsewhere, the user is told, even if the first request %s', async (_, status) => {
  openLobby()
  await lobby.openTable()
  closeLobby()
  server.standIn.trouble({ on: 'GET /games/matches/:id', status })
  const [room] = ownRooms()
  takeSeat(server.standIn, room!, reza)
  // The callback reads the rooms anew at each attempt. The first request for the match fails, so
  // the announcement depends on a later reading that leads to a second request.
  await waitUntil(async () => {
    await refreshRooms()
    expect(useWaitedMatches.getState().asked).toMatchObject({ id: room!.match })
  })
  // The next screen that takes such matches opens this one.
  const opened = vi.fn((_: GameMatch) => true)
  const end = registerMatchOpener({ open: (match) => opened(match) })
  // The match was waiting in asked before any screen could take it. Registering an opener hands it
  // over at once, and asked is emptied in the same step, so the user isn't asked about a match
  // that is opening.
  expect(opened).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: room!.match }))
  expect(useWaitedMatches.getState().asked).toBeNull()
  await refreshRooms()
  expect(opened).toHaveBeenCalledOnce()
  end()
})

/** Simulates a restart of the app, as far as the games are concerned. */
const restartApp = () => {
  // The merge leaves the other fields of the store alone, among them what the user has waited at.
  // These stand for what a real restart would find in storage; asked and begun are treated as
  // memory that is lost.
  useWaitedMatches.setState({ asked: null, begun: {} })
  useGamesHub.setState(useGamesHub.getInitialState(), true)
}

test('if a friend joins the user’s table while the app is closed, the user is told later, once', async () => {
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  watchForMatches()
  // With watchForMatches active, this reading makes the client remember that the user waits at the
  // table. Without it there would be nothing to recognize after the restart.
  await refreshRooms()
  restartApp()
  expect(hasWaitedAt(table.id)).toBe(true)
  takeSeat(server.standIn, table, reza)
  await refreshRooms()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: table.match }))
  // Once the match has been announced, the memory of the table is dropped. That is what makes it
  // happen once: a later reading finds no table to report about.
  expect(hasWaitedAt(table.id)).toBe(false)
})

test('if a friend accepts the user’s invitation while the app is closed, the user is told later, once', async () => {
  // A match between the same two players already runs before the invitation. The client therefore
  // can't take just any match with Reza for the accepted one; the id checked below has to be that
  // of the new match.
  openMatch(server.standIn, 'football', [me, reza])
  watchForMatches()
  await refreshGamesHub()
  await sendGameInvite(reza.id, 'football')
  await refreshGamesHub()
  restartApp()
  const { match } = acceptInvite(server.standIn, invitesTo(server.standIn.world, reza)[0]!)
  await refreshGamesHub()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: match.id }))
  expect(useWaitedMatches.getState().invited).toEqual({})
})

test.each([
  ['is asked about it after the start', false],
  ['isn’t asked about it if it is over by then', true],
])('a user in whose match Android ends the app %s', async (_, isOver) => {
  const { id } = openMatch(server.standIn, 'football', [me, reza])
  watchForMatches()
  await refreshGamesHub()
  const end = markMatchPlaying((await fetchMatch(id))!)
  // Read before end() runs, because a screen that closes properly clears this field. When Android
  // ends the app, that cleanup doesn't happen, so the value is put back after the restart below.
  const { playing } = useWaitedMatches.getState()
  end()
  restartApp()
  useWaitedMatches.setState({ playing })
  if (isOver) playAction(server.standIn, reza, id, 'leave', {})
  await refreshGamesHub()
  // A match that still runs is offered to the user. One that Reza has left in the meantime is
  // over, and goes into the list without a question.
  await waitUntil(() => expect(matchStatus(id)).toBe(isOver ? 'listed' : 'asked'))
})

test('a user whose app Android ends while their match is still loading is asked about it after the start', async () => {
  const { id } = openMatch(server.standIn, 'football', [me, reza])
  onTestFinished(registerMatchOpener({ open: () => true }))
  await openWantedMatch(id)
  // Taken before restartApp, because a change to a persisted store is also written to storage.
  // Putting the text back and reading it in again gives the store what a newly started app would
  // find.
  const stored = localStorage.getItem('kv.waitedAt')!
  restartApp()
  localStorage.setItem('kv.waitedAt', stored)
  await useWaitedMatches.persist.rehydrate()
  expect(useWaitedMatches.getState().playing).toBe(id)
})

test.each([
  ['later', () => {}],
  ['after a restart', restartApp],
])('a match that the user has declined doesn’t open by itself %s, but it opens when they ask for it', async (_, then) => {
  // Runs the same steps for both cases and varies just what happens between declining and
  // returning. A declined match has to stay quiet through the hub's refresh and a new search, but
  // asking for its table by address counts as a wish to play it.
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  watchForMatches()
  await refreshRooms()
  takeSeat(server.standIn, table, reza)
  await refreshRooms()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: table.match }))
  declineMatch()
  then()

  await advanceTime(SECOND)
  const state = openLobby()
  await refreshGamesHub()
  lobby.search()
  // Waiting for the request proves that the search really went to the server. The two nulls below
  // would otherwise hold trivially, before anything had happened.
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
  expect([state().found, useWaitedMatches.getState().asked]).toEqual([null, null])
  openLobby(`?room=${table.id}`)
  await waitUntil(() => expect(lobby.store.getState().found).toMatchObject({ id: table.match }))
})

test('a match that the user doesn’t want to join now is in the list of their matches', async () => {
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  watchForMatches()
  await refreshGamesHub()
  takeSeat(server.standIn, table, reza)
  await refreshRooms()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: table.match }))
  declineMatch()
  // The hub keeps ids as strings, whereas rooms and matches on the server use numbers, hence the
  // conversion.
  await waitUntil(() => expect(useGamesHub.getState().active).toMatchObject([{ id: String(table.match) }]))
})

test('the user returns to running matches, but not to slow ones or those they have resigned', async () => {
  // A table begins its match when its last seat is taken, and table.match is null until then.
  // Chess and football need one more player here, and monch needs three besides the user, so the
  // callers pass different numbers of people.
  const beginMatch = (game: string, ...others: User[]) => {
    const table = openRoom(server.standIn, me, game, { isPrivate: true })
    for (const player of others) takeSeat(server.standIn, table, player)
    return table.match
  }
  // The setting has to change before the table opens, because the match takes its kind from there.
  gameSettings(server.standIn.world, me, 'chess').tc = 'daily'
  const daily = beginMatch('chess', reza)
  const surrendered = beginMatch('monch', reza, server.standIn.world.addUser(), server.standIn.world.addUser())
  playAction(server.standIn, me, surrendered, 'leave', {})
  const live = beginMatch('football', reza)
  const [begun, running] = [vi.fn((_: GameMatch) => true), vi.fn((_: GameMatch) => true)]
  await refreshRooms()
  // Splits the calls by the second argument, so the test can tell a return to a running match from
  // the opening of one that has just begun.
  const end = registerMatchOpener({ open: (match, isRunning) => (isRunning ? running : begun)(match) })
  await waitUntil(() => expect(running).toHaveBeenCalled())
  // The client has to have looked at both matches before their absence means anything. Without
  // this wait, the check below could pass just because their responses hadn't arrived.
  for (const id of [daily, surrendered]) await waitUntil(() => expect(countCalls(`/games/matches/${id}`, 'GET')).toBe(1))
  expect(running.mock.calls).toMatchObject([[{ id: live }]])
  expect([begun.mock.calls, useWaitedMatches.getState().asked]).toEqual([[], null])
  end()
})

test.each([
  ['that the user left', null, '', true],
  ['of the same cup', '7', '?cup=7', true],
  ['that belongs to no cup', null, '?cup=7', false],
])('whether a search continues with a match %s: %s %s', async (_, cup, query, goesOn) => {
  // The match exists before the lobby opens, and the search should look for something to continue
  // before it asks the queue. The third case has a match without a cup and an address with cup 7,
  // so it doesn't fit.
  const { id } = openMatch(server.standIn, 'football', [me, reza], cup)
  const state = openLobby(query)
  lobby.search()
  if (goesOn) await waitUntil(() => expect(state().found).toMatchObject({ id }))
  else await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBeGreaterThan(0))
  // Exactly one of two things happens. A search that continues a match gives [true, false], since
  // no queue request was sent; for the match without a cup it is [false, true].
  expect([state().found !== null, countCalls('/games/football/queue', 'POST') > 0]).toEqual([goesOn, !goesOn])
})

test('a user with two running matches returns to one of them, and a search continues the other', async () => {
  // takeSeat returns the match that begins with the last seat, and the empty place in the pattern
  // skips the one for nard.
  const [, football] = ['nard', 'football'].map((game) =>
    takeSeat(server.standIn, openRoom(server.standIn, me, game, { isPrivate: true }), reza),
  )
  const opened = vi.fn((_: GameMatch) => true)
  await refreshGamesHub()
  const end = registerMatchOpener({ open: (match) => opened(match) })
  // By the time the opener is removed, the client must know of the football match too. Otherwise
  // the single call to opened could simply mean that the second match hadn't been noticed.
  await waitUntil(() => expect(matchStatus(football!.id)).toBeDefined())
  end()
  // Two matches run, but one screen can be shown, so the opener gets nard and football is kept
  // back. The search below then finds football without needing a new opponent.
  expect(opened.mock.calls).toMatchObject([[{ game: 'nard' }]])
  const state = openLobby()
  lobby.search()
  await waitUntil(() => expect(state().found).toMatchObject({ id: football!.id }))
})

test('a daily match that the user already plays on another phone neither opens nor is announced', async () => {
  gameSettings(server.standIn.world, me, 'chess').tc = 'daily'
  const opened = vi.fn((_: GameMatch) => true)
  const end = registerMatchOpener({ open: (match) => opened(match) })
  onTestFinished(end)
  const waitedAt = openRoom(server.standIn, me, 'chess', { isPrivate: true })
  await refreshGamesHub()
  takeSeat(server.standIn, waitedAt, reza)
  // Seats are dealt by the server, so the user may have either side. The ids are mapped back to
  // users in seat order, and the first seat makes the opening move.
  const [white, black] = matchById(server.standIn, waitedAt.match).seats.map(({ user }) => (user === me.id ? me : reza))
  // The version says which position the move answers: 0 for the first move, 1 after it. Both moves
  // are made on the server, so this client sees a match that is already being played elsewhere.
  playAction(server.standIn, white!, waitedAt.match, 'play', { uci: 'e2e4', version: 0 })
  playAction(server.standIn, black!, waitedAt.match, 'play', { uci: 'e7e5', version: 1 })
  await refreshGamesHub()
  await waitUntil(() => expect(matchStatus(waitedAt.match!)).toBe('listed'))
  expect([opened.mock.calls, useWaitedMatches.getState().asked]).toEqual([[], null])
})

test('a match that began during a long loss of the connection is announced, because an opponent is waiting', async () => {
  watchForMatches()
  await refreshGamesHub()
  const { id } = openMatch(server.standIn, 'quiz', [me, reza])
  // The match began just before two minutes without contact. Although it is no longer new when the
  // hub is refreshed, this client never showed it, so it has to be announced.
  sleep(2 * MINUTE)
  await refreshGamesHub()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id }))
})

// The last value is the index of the match that is asked about afterwards. In the first case
// nothing reports that nard opened, so the user is asked about nard itself, index 0. In the
// second, noteOpened marks nard as opened, so the question moves on to chess, index 1.
test.each([
  ['doesn’t open', () => {}, 0],
  ['is over when it opens', noteOpened, 1],
])('if a match %s, the user is asked about the next one that is still running', async (_, open, next) => {
  const matches = await Promise.all(['nard', 'chess'].map((game) => fetchMatch(openMatch(server.standIn, game, [me, reza]).id)))
  const end = registerMatchOpener({ open: () => true })
  // The opener accepts the first match and is removed right away, like a screen that is being
  // replaced. Accepting is thus not enough to count as opened; that takes noteOpened.
  for (const match of matches) announceMatch(match)
  end()
  open(matches[0]!.id)
  await advanceTime(20 * SECOND)
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: matches[next]!.id }))
})

test('a match that the user didn’t join isn’t opened once it is over', async () => {
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  takeSeat(server.standIn, table, reza)
  announceMatch(await fetchMatch(table.match!))
  await fetchRoom(table.id)
  // Removes the question without calling declineMatch. The match isn't marked as declined, so if
  // it stays closed later, the reason must be that it is over.
  useWaitedMatches.setState({ asked: null })
  await advanceTime(20 * SECOND)
  playAction(server.standIn, reza, table.match, 'leave', {})

  const opened = vi.fn((_: GameMatch) => true)
  const end = registerMatchOpener({ open: (match) => opened(match) })
  // The first GET is the fetchMatch above. The second shows that the client checked the match
  // again before opening it, and found that Reza had left.
  await waitUntil(() => expect(countCalls(`/games/matches/${table.match}`, 'GET')).toBe(2))
  await refreshRooms()
  expect(opened).not.toHaveBeenCalled()
  end()
})

// Collects the changes of asked while a match is being played, with undefined standing for no
// question. The first match is asked about, and the question disappears when play begins. During
// play, the second and third show up as alerts instead. Afterwards the second is the one that
// still runs, so the list ends as first, undefined, second.
test('a match isn’t interrupted; others are mentioned, and announced after it if they are still running', async () => {
  const beginMatch = () => {
    const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
    takeSeat(server.standIn, table, reza)
    return fetchMatch(table.match!)
  }
  const announced: (number | undefined)[] = []
  const stopListening = useWaitedMatches.subscribe(({ asked }, before) => asked !== before.asked && announced.push(asked?.id))
  openLobby()
  closeLobby()
  const [played, first, second, third] = [await beginMatch(), await beginMatch(), await beginMatch(), await beginMatch()]
  announceMatch(first)
  const end = markMatchPlaying(played)
  announceMatch(second)
  announceMatch(third)
  expect(announced).toEqual([first.id, undefined])
  expect(currentAlert()?.id).toBe(`match-${third.id}`)
  // Clears the alert for the third match, so that the check at the end needs a new alert and can't
  // pass on this one.
  clearAlert()
  for (const { id } of [first, third]) playAction(server.standIn, reza, id, 'leave', {})
  end()
  await waitUntil(() => expect(announced).toEqual([first.id, undefined, second.id]))
  await refreshRooms()
  // Another reading of the rooms must not repeat the question about the second match, so the list
  // still has three entries.
  expect(announced).toHaveLength(3)
  declineMatch()
  await waitUntil(() => expect(currentAlert()?.id).toBe(`match-${third.id}`))
  stopListening()
})

test('two matches that begin at once are announced one after the other, and only one opens', async () => {
  const [first, second] = ['football', 'chess'].map((game) => openMatch(server.standIn, game, [me, reza]).id)
  const cards = await Promise.all([fetchMatch(first!), fetchMatch(second!)])
  const announced = () => useWaitedMatches.getState().asked?.id
  // Both are announced in the same step, before the user can react. The second has to wait its
  // turn until declineMatch frees the question.
  for (const card of cards) announceMatch(card)
  expect(announced()).toBe(first)
  declineMatch()
  await waitUntil(() => expect(announced()).toBe(second))
  declineMatch()

  const more = await Promise.all(['football', 'chess'].map((game) => fetchMatch(openMatch(server.standIn, game, [me, reza]).id)))
  const opened = vi.fn((_: GameMatch) => true)
  const leave = registerMatchOpener({ open: (match) => opened(match) })
  for (const card of more) announceMatch(card)
  leave()
  expect(opened.mock.calls).toEqual([[more[0]]])
  noteOpened(more[0]!.id)
  // Starts playing and stops again at once: markMatchPlaying returns the function that ends it.
  // The end of the first match is what brings up the second one.
  markMatchPlaying(more[0]!)()
  await waitUntil(() => expect(announced()).toBe(more[1]!.id))
})

// The opener moves the address from /game to /chess. If it is still /chess at the second
// announcement, the first match is on its way and the second must wait, which gives 1 call. If it
// is back at /game, the user left before the screen appeared, so the second opens as well, which
// gives 2.
test.each([
  ['isn’t open yet', '/chess', 1],
  ['was left before it opened', '/game', 2],
])('whether a second match opens if the first %s', async (_, address, count) => {
  vi.stubGlobal('location', { href: '/game' })
  onTestFinished(() => void vi.stubGlobal('location', undefined))
  const matches = await Promise.all(['nard', 'chess'].map((game) => fetchMatch(openMatch(server.standIn, game, [me, reza]).id)))
  const opened = vi.fn((_: GameMatch) => {
    // Imitates navigation that starts at once, although the screen itself would load later. The
    // client has just the address to tell whether the user is still on the way.
    location.href = '/chess'
    return true
  })
  onTestFinished(registerMatchOpener({ open: (match) => opened(match) }))
  announceMatch(matches[0]!)
  location.href = address
  announceMatch(matches[1]!)
  expect(opened).toHaveBeenCalledTimes(count)
})

test('a link to a table opens its match, even if the user has just left that before it opened', async () => {
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  takeSeat(server.standIn, table, reza)
  const end = registerMatchOpener({ open: () => true })
  announceMatch(await fetchMatch(table.match!))
  // The screen goes away before anything reports the match as opened, as if the user had turned
  // back. An address that names the table is a clear wish, so it leads to the match regardless.
  end()
  const state = openLobby(`?room=${table.id}`)
  await waitUntil(() => expect(state().found).toMatchObject({ id: table.match }))
})

test('if a friend joins while the user closes the table, the user is asked instead of taken there', async () => {
  const state = openLobby()
  await lobby.openTable()
  const [room] = ownRooms()
  // The friend sits down on the server, and the client isn't told. From its point of view the
  // table is still empty when leaveTable runs on the next line, which creates the race.
  takeSeat(server.standIn, room!, reza)
  lobby.leaveTable()
  await waitUntil(() => expect(useWaitedMatches.getState().asked).toMatchObject({ id: room!.match }))
  expect(state()).toMatchObject({ mode: 'idle', found: null })
})

// The second openTable runs while the first is still pending and must not create another table, so
// the count of POST requests stays at 1. The table that arrives after leaveTable isn't wanted any
// more and has to be closed on the server.
test('a table that the user leaves while it is being created is closed again', async () => {
  const state = openLobby()
  const made = lobby.openTable()
  await lobby.openTable()
  lobby.leaveTable()
  await made
  await waitUntil(() => expect(countCalls('/games/rooms', 'POST')).toBe(1))
  await waitUntil(() => expect(ownRooms().some(({ state }) => state === 'open')).toBe(false))
  expect(state()).toMatchObject({ mode: 'idle', table: null })
})

test.each([
  ['isn’t needed', false],
  ['stays if others were invited to it', true],
])('a table that doesn’t exist yet when the user leaves the lobby %s', async (_, calls) => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const letGo = server.standIn.hold('POST /games/rooms')
  openLobby('', { game: 'monch2', isPublic: true })
  // reached resolves when the request has arrived at the server, so the invitation or the
  // departure that follows falls into the time between request and response.
  await waitFor(letGo.reached)
  if (calls) lobby.inviteOthers()
  closeLobby()
  letGo()
  const openRooms = () => ownRooms().filter(({ state }) => state === 'open')
  if (!calls) return waitUntil(() => expect(openRooms()).toEqual([]))
  // toMatchObject also compares the length of an array, so this demands exactly one open table.
  // lobby still refers to the closed lobby, whose store goes on to receive the late table.
  await waitUntil(() => expect(openRooms()).toMatchObject([{ private: true, id: lobby.store.getState().table?.id }]))
})

// moves says whether the user should end up at a new private table. Company, a cup or a refused
// request keeps them at the public one, because moving would desert the others, leave the cup, or
// leave them without a table.
test.each([
  { when: 'a user who waits alone gets a private table', moves: true },
  { when: 'a user who already has company stays with them', moves: false, company: true },
  { when: 'a user who plays for a cup stays', moves: false, query: '?cup=7' },
  { when: 'a user for whom no private table can be opened stays', moves: false, fails: true },
])('when somebody is invited to a public table, $when', async ({ moves, company, query, fails }) => {
  const state = openLobby(query, { game: 'monch', isPublic: true, cupPlayers: async () => [] })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const [before] = ownRooms()
  if (company) takeSeat(server.standIn, before!, reza)
  await refreshRooms()
  if (fails) server.standIn.trouble({ on: 'POST /games/rooms', status: 403 })
  lobby.inviteOthers()
  await waitUntil(() => expect(state().table).not.toBeNull())
  // Tells the lobby that the code was really passed on. Afterwards endInvitation leaves the
  // private table as the only open one; without this call, as in the tests further down, the user
  // would be given a public table again.
  lobby.noteShared()
  lobby.endInvitation()
  // Leaving the lobby and coming back changes nothing.
  const back = query ? state : openLobby('', { game: 'monch', isPublic: true })
  // For the case that moves, the one open table is private and has a new id. In the others, the
  // open table is still public and has the id from before.
  await waitUntil(() =>
    expect(ownRooms().filter((room) => room.state === 'open')).toMatchObject([{ private: moves, id: back().table?.id }]),
  )
  expect(back().table!.id === before!.id).toBe(!moves)
})

/** Android has ended the app. Only what it has stored is still known. */
async function playAfterRestart(): Promise<void> {
  const stored = localStorage.getItem('kv.waitedAt')!
  // Replacing the state also writes the initial values to storage. The saved text therefore has to
  // be put back before rehydrate reads it, or the restart would look like a first start.
  useWaitedMatches.setState(useWaitedMatches.getInitialState(), true)
  localStorage.setItem('kv.waitedAt', stored)
  await useWaitedMatches.persist.rehydrate()
  openLobby('', { game: 'monch', isPublic: true })
}

async function chooseInList(): Promise<void> {
  // Closing the invitation first makes the lobby open a public table of the user's own. Its id is
  // then put in an address, as if the user had chosen it in the list.
  lobby.endInvitation()
  await waitUntil(() => expect(isFoundByStrangers()).toBe(true))
  const state = openLobby(`?room=${ownRooms().find((room) => !room.private && room.state === 'open')!.id}`, {
    game: 'monch',
    isPublic: true,
  })
  await waitUntil(() => expect(state().table).not.toBeNull())
}

/**
 * True while at least one table with a seat of the user is both open and public, that is, while
 * strangers could still sit down with them.
 */
const isFoundByStrangers = () => ownRooms().some((room) => room.state === 'open' && !room.private)

test.each([
  ['closes the invitation', () => lobby.endInvitation(), ''],
  ['leaves the lobby with it, and plays again', () => void openLobby('', { game: 'monch', isPublic: true }), ''],
  ['plays again after a restart', playAfterRestart, ''],
  ['has opened a table for a friend, and then plays', () => void openLobby('', { game: 'monch', isPublic: true }), '?friend=1'],
  ['chooses a public table in the list', chooseInList, ''],
])('a user who invites nobody and %s is found by strangers, and by a friend who was told the code', async (_, end, query) => {
  openLobby(query, { game: 'monch', isPublic: true })
  // Reads the variable lobby at each call, so it follows the new lobby that some of these cases
  // open. The getter returned by openLobby would stay with the old one.
  const table = () => lobby.store.getState().table
  await waitUntil(() => expect(table()).not.toBeNull())
  if (!query) lobby.inviteOthers()
  await waitUntil(() => expect(ownRooms().filter(({ state }) => state === 'open')).toMatchObject([{ private: true, id: table()?.id }]))
  // The friend knows the code of this table. It has to be kept here, because the lobby's own table
  // changes when the user goes on to a public one.
  const [friendRoom] = ownRooms().filter(({ state }) => state === 'open')
  await end()
  await waitUntil(() => expect(isFoundByStrangers()).toBe(true))
  // In the list of tables, the user could mistake the friend's table for the one where they wait.
  await waitUntil(() => expect(useGamesHub.getState().rooms).toMatchObject([{ mine: true, id: String(table()?.id) }]))
  // The friend takes a seat at the private table while the user is shown at the public one. The
  // lobby has to go back to the friend and give up the public table, so that no stranger sits down
  // where nobody waits.
  takeSeat(server.standIn, friendRoom!, reza)
  await refreshRooms()
  await fetchRoom(friendRoom!.id)
  await waitUntil(() => expect(isFoundByStrangers()).toBe(false))
  expect(table()).toMatchObject({ id: friendRoom!.id })
})

test.each(['before', 'after'])(
  'a friend who was told the code, and comes %s the user’s return to the lobby, meets them there',
  async (when) => {
    const setup = { game: 'monch', isPublic: true } as const
    openLobby('', setup)
    const table = () => lobby.store.getState().table
    const openRooms = () => ownRooms().filter(({ state }) => state === 'open')
    await waitUntil(() => expect(table()).not.toBeNull())
    lobby.inviteOthers()
    await waitUntil(() => expect(openRooms()).toMatchObject([{ private: true, id: table()?.id }]))
    const friendRoom = openRooms()[0]!
    lobby.endInvitation()
    await waitUntil(() => expect(openRooms().map(({ id }) => id)).toContain(table()?.id))
    // Two tables are open at this point: the private one, whose code the friend has, and the
    // public one for strangers. After the friend comes, just the private one may remain.
    expect(openRooms()).toHaveLength(2)
    // In the case named after, the user is back in a lobby when the friend sits down. In the
    // other, no lobby is open at that moment, so the next one has to work out from the stored
    // tables where the friend is.
    if (when === 'after') openLobby('', setup)
    else closeLobby()
    takeSeat(server.standIn, friendRoom, reza)
    await fetchRoom(friendRoom.id)
    if (when === 'before') openLobby('', setup)
    await refreshRooms()
    await waitUntil(() => expect(openRooms()).toMatchObject([{ id: friendRoom.id }]))
    expect(table()).toMatchObject({ id: friendRoom.id })
  },
)

// The private table is requested but not yet known when the user closes the invitation. When the
// response comes, the lobby must not end up with two tables, or with a private one that strangers
// can't find.
test('an invitation that is closed before its table exists leaves one public table', async () => {
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const letGo = server.standIn.hold('POST /games/rooms')
  lobby.inviteOthers()
  await waitFor(letGo.reached)
  lobby.endInvitation()
  letGo()
  await waitUntil(() =>
    expect(ownRooms().filter((room) => room.state === 'open')).toMatchObject([{ private: false, id: state().table?.id }]),
  )
})

test('a user who leaves while the private table opens keeps no seat at the public one', async () => {
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const letGo = server.standIn.hold('POST /games/rooms')
  lobby.inviteOthers()
  await waitFor(letGo.reached)
  // At this moment the user has a seat at the public table and a private one on its way. Leaving
  // has to give up both, including the one whose id isn't known yet.
  lobby.leaveTable()
  letGo()
  await waitUntil(() => expect(ownRooms().filter((room) => room.state === 'open')).toEqual([]))
})

test('the address for playing with a friend opens a private table, also in place of a public one', async () => {
  const setup = { game: 'monch2', isPublic: true } as const
  await waitUntil(() => expect(openLobby('', setup)().table).not.toBeNull())
  // The first lobby already has a public table, and the address asks for a private one. The list
  // of open tables must then contain the private one alone, so the public one is given up.
  const state = openLobby('?seats=2&friend=1', setup)
  await waitUntil(() =>
    expect(ownRooms().filter((room) => room.state === 'open')).toMatchObject([{ private: true, id: state().table?.id }]),
  )
})

test('a user at whose table a blocked person sits down is told so, and can open another', async () => {
  // The server doesn't know of the block yet.
  server.standIn.trouble({ on: 'POST /blocks', drop: 'before', times: 99 })
  // The block is known on this phone but not on the server, so the server still lets Reza sit
  // down. The client has to recognize him in the list of players and refuse the match by itself.
  useBlocksStore.getState().block(reza.id)
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  takeSeat(server.standIn, ownRooms()[0]!, reza)
  await refreshRooms()
  expect(state()).toMatchObject({ mode: 'idle', table: null, found: null, notice: 'game.room.blocked' })
})

test('a user who leaves the lobby while they join a friend’s table keeps their seat', async () => {
  const room = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
  const letGo = server.standIn.hold('POST /games/rooms/:id/join')
  openLobby(`?room=${room.id}`, { game: 'monch', isPublic: true })
  await waitFor(letGo.reached)
  // Closing the lobby isn't the same as leaving the table. The join was asked for and is under
  // way, so its result is kept, unlike in the later test where leaveTable is called during the
  // join.
  closeLobby()
  letGo()
  await waitUntil(() => expect(lobby.store.getState().table).toMatchObject({ id: room.id }))
  expect(room.players).toEqual([reza.id, me.id])
})

test('a table that the user left before its code arrived isn’t mistaken for the next one', async () => {
  const state = openLobby()
  const letGo = server.standIn.hold('POST /games/rooms')
  void lobby.openTable()
  await waitFor(letGo.reached)
  lobby.leaveTable()
  // This call completes while the response to the first is still held. The first table thus
  // arrives last, when the lobby already has another one.
  await lobby.openTable()
  await letGo()
  await waitUntil(() => expect(server.standIn.calls.some(({ path }) => path.endsWith('/leave'))).toBe(true))
  await refreshRooms()
  // Closed or left tables would show up as extra entries here. One entry with the id from the
  // store means that the late table was left and didn't replace the current one.
  expect(ownRooms().map(({ id, state }) => [id, state])).toEqual([[state().table?.id, 'open']])
})

/** Opens a table and leaves it without the server noticing. Then the app restarts. */
async function leaveOffline() {
  openLobby()
  await lobby.openTable()
  const [room] = ownRooms()
  // Leaving keeps failing, so the server goes on counting the user at the table while this phone
  // regards it as left. Later tests lift the trouble or let a friend sit down in this state.
  server.standIn.trouble({ on: 'POST /games/rooms/:id/leave', status: 503, times: 99 })
  lobby.leaveTable()
  restartApp()
  return room!
}

test.each([
  ['disappears at once, and closes on the server when the connection returns', false],
  ['stays open if the user returns to it', true],
])('a table that the user leaves without a connection %s', async (_, comesBack) => {
  const room = await leaveOffline()
  // The server still lists the table with the user's seat. The lobby opened next must hide it
  // anyway, because the departure is still waiting to be sent.
  await refreshRooms()
  const state = openLobby()
  expect(state()).toMatchObject({ mode: 'idle', table: null })
  if (comesBack) {
    lobby.enterCode()
    await lobby.findTable(room.code)
    expect(state()).toMatchObject({ mode: 'table', table: { id: room.id } })
  }
  server.standIn.endTroubles()
  // Sends the departure that had been waiting. If the user has returned by the code in the
  // meantime, it must have been dropped from the queue, or it would close the table they are
  // sitting at.
  await sendQueuedWrites()
  expect(room.state).toBe(comesBack ? 'open' : 'closed')
})

// The user had left, but the server didn't know, so the friend's arrival begins a real match. Here
// the lobby opens it directly, because otherwise the friend would sit opposite nobody.
test('if a friend joins a table that the user left without a connection, the match opens, because the friend is waiting', async () => {
  const room = await leaveOffline()
  const state = openLobby()
  takeSeat(server.standIn, room, reza)
  await refreshRooms()
  await waitUntil(() => expect(state().found).toMatchObject({ id: room.match }))
})

test('a user who leaves a table and joins it again at once keeps the seat, even if the first request is slow', async () => {
  const room = openRoom(server.standIn, reza, 'monch')
  await joinRoom(room.id)
  // The server answers the departure late, and it isn't awaited before the join below starts.
  // Whatever the client does about the order, the join has to take effect last, or the user would
  // lose the seat they just took again.
  server.standIn.trouble({ on: 'POST /games/rooms/:id/leave', delayMs: 200 })
  const left = leaveRoom(room.id)
  await waitUntil(() => expect(server.standIn.calls.some(({ path }) => path.endsWith('/leave'))).toBe(true))
  await waitFor(joinRoom(room.id))
  await waitFor(left)
  await refreshRooms()
  expect(room.players).toEqual([reza.id, me.id])
})

test('a user who joins a friend’s table waits nowhere else', async () => {
  openLobby()
  await lobby.openTable()
  const [ownRoom] = ownRooms()
  const friendRoom = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
  const state = openLobby(`?room=${friendRoom.id}`, { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state()).toMatchObject({ mode: 'table', folded: false, table: { id: friendRoom.id } }))
  expect(friendRoom.players).toContain(me.id)
  // The user's own football table is for a friend and stays open while the lobby shows the monch
  // table. The table in the store says where the user waits, not which tables exist.
  expect(ownRoom!.state).toBe('open')

  const another = openRoom(server.standIn, reza, 'monch')
  await lobby.join(another.id)
  await waitUntil(() => expect(state().table).toMatchObject({ id: another.id }))
})

test('a user who goes from a friend’s table to a public one keeps their seat, and gives up the other one on return', async () => {
  const friendRoom = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
  await joinRoom(friendRoom.id)
  const listed = openRoom(server.standIn, server.standIn.world.addUser(), 'monch')
  const state = openLobby(`?room=${listed.id}`, { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state().table?.id).toBe(listed.id))
  // Coming by an address gives a seat at the listed table without giving up the friend's. Joining
  // the friend's table again ends this double seat, and the listed table disappears from the
  // result.
  expect(openTablesOfMine()).toMatchObject([{ id: friendRoom.id }, { id: listed.id }])
  await lobby.join(friendRoom.id)
  expect(openTablesOfMine()).toMatchObject([{ id: friendRoom.id }])
})

test('a user who leaves the lobby returns to their friends’ table, unless they have blocked them', async () => {
  const friendRoom = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
  const setup = { game: 'monch', isPublic: true } as const
  const state = openLobby(`?room=${friendRoom.id}`, setup)
  await waitUntil(() => expect(state().table).not.toBeNull())
  // The table is there immediately after opening, with no wait in between, so it comes from what
  // the client already knows. The same holds for the block below: it takes effect at once, without
  // an answer from the server.
  expect(openLobby('', setup)()).toMatchObject({ mode: 'table', table: { id: friendRoom.id } })
  useBlocksStore.getState().block(reza.id)
  expect(openLobby('', setup)().table).toBeNull()
})

test('a user who leaves the lobby returns to another player’s public table, unless they want to play with a friend', async () => {
  const table = openRoom(server.standIn, reza, 'monch')
  const setup = { game: 'monch', isPublic: true } as const
  const state = openLobby(`?room=${table.id}`, setup)
  await waitUntil(() => expect(state().table).not.toBeNull())
  expect(openLobby('', setup)()).toMatchObject({ mode: 'table', table: { id: table.id } })
  // The wish to play with a friend calls for a private table, so the stranger's public one isn't
  // taken up again.
  expect(openLobby('?friend=1', setup)().table).toBeNull()
})

test('a user who loses their seat at a friend’s table because a match begins elsewhere is told so', async () => {
  onTestFinished(() => clearAlert())
  const friendRoom = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
  await joinRoom(friendRoom.id)
  // The match is with a third person, so Reza at his own table can't know why the user's seat is
  // empty. The client gives up the seat and tells the user whose table it was.
  announceMatch(await fetchMatch(openMatch(server.standIn, 'football', [server.standIn.world.addUser(), me]).id))
  await waitUntil(() => expect(currentAlert()?.title).toContain('Reza'))
  expect(friendRoom.players).toEqual([reza.id])
})

test('an address starts its action only once', async () => {
  const stored = new Map<string, string>()
  // Outlives the lobbies that are opened one after the other, as the browser's storage does when a
  // screen is opened again. The second lobby with the same address can thus find that its action
  // was started before.
  const sessionStorage = { getItem: (key: string) => stored.get(key), setItem: (key: string, value: string) => stored.set(key, value) }
  vi.stubGlobal('sessionStorage', sessionStorage)
  onTestFinished(() => void vi.stubGlobal('sessionStorage', undefined))
  openLobby('?friend=1')
  await waitUntil(() => expect(ownRooms()).toHaveLength(1))
  lobby.leaveTable()
  // The user has left the table, and the address still says friend=1. Starting it again would open
  // a table that the user has just decided against.
  expect(openLobby('?friend=1')().mode).toBe('idle')
})

test('a lost response to a code doesn’t mean that the table is closed', async () => {
  const state = openLobby()
  const table = openRoom(server.standIn, reza, 'football')
  // With after, the server carries out the request and just the response is lost. The user then
  // has the seat and the match has begun, so a repeated attempt meets a full table and must
  // recognize it as the user's own.
  server.standIn.trouble({ on: 'POST /games/rooms/:id/join', drop: 'after' })
  lobby.enterCode()
  await waitFor(lobby.findTable(table.code))
  expect(state()).toMatchObject({ codeError: null, found: { id: table.match } })
})

test('a lost response doesn’t take the seat of a user who has just sat down', async () => {
  const table = openRoom(server.standIn, reza, 'monch')
  await joinRoom(table.id)
  // With before, the request doesn't get through at all. No answer says nothing about the seat, so
  // the lobby must not treat these failures as a lost table.
  server.standIn.trouble({ on: 'GET /games/rooms/:id', drop: 'before', times: 9 })
  const state = openLobby(`?room=${table.id}`, { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state()).toMatchObject({ mode: 'table', table: { id: table.id }, notice: null }))
})

// The list is requested first, then the user sits down, and the old list arrives last without the
// new seat. If it were taken as current, it would look as if the user had been removed. The test
// checks that neither the table nor the memory of waiting there is lost.
test('a list that was requested before the user sat down doesn’t take their seat', async () => {
  const room = openRoom(server.standIn, reza, 'monch')
  const state = openLobby('', { game: 'monch' })
  const letGo = server.standIn.hold('GET /games/rooms')
  const refreshed = refreshRooms()
  await waitFor(letGo.reached)
  await advanceTime(SECOND)
  await lobby.join(room.id)
  await letGo()
  await refreshed
  expect(state()).toMatchObject({ mode: 'table', table: { id: room.id }, notice: null })
  expect(hasWaitedAt(room.id)).toBe(true)
})

test('two users who open a table in the same second meet, even if the list of tables was requested before', async () => {
  const letGo = server.standIn.hold('GET /games/rooms')
  const state = openLobby('?again=1', { game: 'monch2', isPublic: true })
  await waitFor(letGo.reached)
  await advanceTime(SECOND)
  const room = openRoom(server.standIn, reza, 'monch2')
  // As the socket does.
  await waitFor(fetchRoom(room.id))
  letGo()
  await waitUntil(() => expect(state().found).toMatchObject({ id: room.match }))
})

test('invalid addresses start nothing', () => {
  for (const query of ['', '?room=0', '?room=-4', '?room=x', '?room=1e99', '?tab=cups&again=yes'])
    expect([query, openLobby(query)().mode]).toEqual([query, 'idle'])
})

// Leads through the possible results of a code in one lobby for football: unknown, of another
// game, closed, full and free. The first and third give an error, the second and fourth go to
// another address, and a free table is shown for confirmation before the user sits down.
test('where each code leads', async () => {
  const table = (change: Partial<Room> = {}, game = 'football') =>
    Object.assign(openRoom(server.standIn, reza, game, { isPrivate: true }), change)
  const state = openLobby()
  const enterCode = async (code: string) => {
    // The field has to be opened before each code, because a code that is accepted closes it.
    lobby.enterCode()
    await lobby.findTable(code)
    return state()
  }
  expect(await enterCode('000000')).toMatchObject({ codeError: 'lobby.code.bad', entering: true })
  const other = table({}, 'chess')
  expect(await enterCode(other.code)).toMatchObject({ entering: false, codeError: null })
  expect(go).toHaveBeenCalledWith(`/game?room=${other.code}`)
  expect(await enterCode(table({ state: 'closed' }).code)).toMatchObject({ codeError: 'lobby.code.gone' })

  const full = table()
  // The second seat of a football table begins the match without the user. They can't take part
  // any more, so the code leads to watching it.
  takeSeat(server.standIn, full, server.standIn.world.addUser())
  await enterCode(full.code)
  expect(go).toHaveBeenCalledWith(`/football?match=${full.match}&watch=1`)

  const free = table()
  expect(await enterCode(free.code)).toMatchObject({ entering: false, tableToConfirm: { id: free.id }, found: null })
  await lobby.join(free.id)
  expect(state()).toMatchObject({ tableToConfirm: null, found: { id: free.match } })
})

test.each([
  ['leads back to it', false],
  ['says that it’s over if the user has resigned', true],
])('the code of the user’s running match %s', async (_, isResigned) => {
  const own = openRoom(server.standIn, me, 'monch', { isPrivate: true })
  // Three others fill the four seats, which begins the match. Its code then names a table that is
  // no longer open, and the answer depends on whether the user still plays there.
  for (const other of [reza, server.standIn.world.addUser(), server.standIn.world.addUser()]) takeSeat(server.standIn, own, other)
  noteOpened(own.match!)
  if (isResigned) playAction(server.standIn, me, own.match!, 'leave', {})
  const state = openLobby('', { game: 'monch' })
  lobby.leaveTable()
  lobby.enterCode()
  await lobby.findTable(own.code)
  expect(state()).toMatchObject(isResigned ? { codeError: 'lobby.code.gone', found: null } : { entering: false, found: { id: own.match } })
})

test('without an account the user plays against the built-in opponent, unless they leave first', async () => {
  const play = vi.fn()
  // The opponent comes after 20 ms both in the queue and at a table. The search is stopped before
  // that, so a call to play from the search as well as the table would break the check for exactly
  // one.
  const bot = { play, comesMs: { queue: 20, table: 20 }, code: '670078' }
  await storeTokens()
  const state = openLobby('', { bot })
  lobby.search()
  lobby.stopSearch()
  await lobby.openTable()
  expect(state()).toMatchObject({ mode: 'table', table: { code: '670078' } })
  await waitUntil(() => expect(play).toHaveBeenCalledOnce())
  openLobby()
  lobby.search()
  expect(lobby.store.getState()).toMatchObject({ mode: 'idle', notice: 'lobby.offline' })
})

test('if the lobby is a table, a search joins the tables of others', async () => {
  // A table of another game, which the search has to pass over although it is older.
  openRoom(server.standIn, reza, 'monch')
  const room = openRoom(server.standIn, reza, 'monch2')
  const state = openLobby('?again=1', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().found).toMatchObject({ id: room.match, game: 'monch2' }))
  // The user's one seat is at Reza's table, so the search didn't open a table of its own first.
  expect(ownRooms()).toEqual([room])
})

// Of two tables opened at the same time, one side has to move and the other has to stay, or both
// would swap places and miss each other. The age of the tables decides: the later one moves. An
// invitation overrides this, because somebody may be on the way to that table.
test.each([
  ['joins the earlier one', false],
  ['stays at their own table if others were invited to it', true],
])('if two users open a table at the same time, the later one %s', async (_, calls) => {
  const earlier = openRoom(server.standIn, reza, 'monch2')
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const [ownRoom] = ownRooms()
  if (calls) {
    lobby.inviteOthers()
    await waitUntil(() => expect(state().table).not.toBeNull())
  }
  await refreshRooms()
  if (calls) return expect([state().table?.id, earlier.players]).toEqual([ownRooms()[0]!.id, [reza.id]])
  await waitUntil(() => expect(state().found).toMatchObject({ id: earlier.match, game: 'monch2' }))
  await waitUntil(() => expect(ownRoom!.state).toBe('closed'))
})

test('if two users open a table at the same time, the earlier one stays at their own', async () => {
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const later = openRoom(server.standIn, reza, 'monch2')
  await refreshRooms()
  // Gives the lobby time in which it could move by mistake. The check is about something not
  // happening, so it can't be waited for.
  await advanceTime(SECOND)
  expect([state().table?.id, later.players]).toEqual([ownRooms()[0]!.id, [reza.id]])
})

test('a user who waits alone joins two others, even if their table is newer, but not while entering a code', async () => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const state = openLobby('', { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const later = openRoom(server.standIn, reza, 'monch')
  // Reza's table now has two players and the user's just one. The number of people outweighs the
  // age here, so the user should move although their own table is older.
  takeSeat(server.standIn, later, server.standIn.world.addUser())
  // While a code is being typed, a move would take the user away from what they are doing. The
  // move is put off, and happens at the first reading after closeCode.
  lobby.enterCode()
  await refreshRooms()
  await advanceTime(SECOND)
  expect(state().entering).toBe(true)
  lobby.closeCode()
  await refreshRooms()
  await waitUntil(() => expect(state().table?.id).toBe(later.id))
})

test('two players of the same cup meet, however long the first has waited', async () => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const mina = server.standIn.world.addUser({ name: 'Mina' })
  const [others, friendRoom] = [openRoom(server.standIn, mina, 'monch2'), openRoom(server.standIn, reza, 'monch2', { cup: '7' })]
  // Brings the end forward by five minutes, so both tables look as if their owners had been
  // waiting that long.
  for (const room of [others, friendRoom]) room.expiresAt -= 5 * 60_000
  const cupPlayers = async (cup: string) => (cup === '7' ? [reza.id, me.id] : [])
  const state = openLobby('?cup=7', { game: 'monch2', isPublic: true, cupPlayers })
  await waitUntil(() => expect(state().found).toMatchObject({ id: friendRoom.match, cup_id: '7' }))
  await waitUntil(() => expect(ownRooms().filter(({ state: now }) => now === 'open')).toEqual([]))
  // Mina's table belongs to no cup. She must still sit there alone, even though her table was
  // available just as long.
  expect(others.players).toEqual([mina.id])
})

test('a user who is invited to a table isn’t taken to another match of the same game', async () => {
  // Begins a match of the same game that still runs. The address names another table, and that has
  // to win over returning to this match.
  takeSeat(server.standIn, openRoom(server.standIn, me, 'monch2'), reza)
  const friendRoom = openRoom(server.standIn, server.standIn.world.addUser(), 'monch2', { isPrivate: true })
  const state = openLobby(`?room=${friendRoom.id}`, { game: 'monch2', isPublic: true })
  await refreshRooms()
  await waitUntil(() => expect(state().found).toMatchObject({ id: friendRoom.match }))
})

test('if joining the other table fails, the user tries again, but not at once', async () => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const earlier = openRoom(server.standIn, reza, 'monch2')
  const state = openLobby('', { game: 'monch2', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  // Two refusals are prepared, so the first attempt that can succeed is the third. Three seconds
  // after the first one there must still have been no second, which shows that the lobby waits
  // between attempts.
  server.standIn.trouble({ on: 'POST /games/rooms/:id/join', status: 409, times: 2 })
  await refreshRooms()
  await advanceTime(3 * SECOND)
  expect(countCalls(`/games/rooms/${earlier.id}/join`, 'POST')).toBe(1)
  await waitUntil(() => expect(state().found).not.toBeNull())
  expect(earlier.players).toEqual([reza.id, me.id])
})

test('if two users open a table for four at the same time, the later one joins the other’s table', async () => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const earlier = openRoom(server.standIn, reza, 'monch')
  const state = openLobby('', { game: 'monch', isPublic: true })
  await waitUntil(() => expect(state().table).not.toBeNull())
  const [ownRoom] = ownRooms()
  await refreshRooms()
  await waitUntil(() => expect(ownRoom!.state).toBe('closed'))
  // Two of four seats are taken, so no match begins yet. Giving up the user's own table must not
  // show a notice either, because the user is still waiting, just somewhere else.
  expect(state()).toMatchObject({ mode: 'table', table: { id: earlier.id }, notice: null })
  expect(earlier.players).toEqual([reza.id, me.id])
})

test('a user who comes for a match that has begun doesn’t open another table', async () => {
  const room = openRoom(server.standIn, me, 'monch2')
  takeSeat(server.standIn, room, reza)
  // The match is already waiting as a question when the user opens the lobby. The lobby takes it
  // over at once, and although the address asks for another game, no table is requested.
  useWaitedMatches.setState({ asked: await fetchMatch(room.match!) })
  expect(openLobby('?again=1', { game: 'monch2', isPublic: true })()).toMatchObject({ mode: 'idle', found: { id: room.match } })
  expect(countCalls('/games/rooms', 'POST')).toBe(0)
})

test('a match that begins elsewhere closes the user’s open tables, but the one where they are waiting only when they go to the match', async () => {
  const friends = openRoom(server.standIn, me, 'chess', { isPrivate: true })
  const ludo = openRoom(server.standIn, me, 'monch2')
  await refreshRooms()
  openLobby('', { game: 'monch2', isPublic: true })
  const match = await fetchMatch(openMatch(server.standIn, 'football', [reza, me]).id)
  // A failed request is repeated.
  server.standIn.trouble({ on: 'GET /games/rooms/:id', status: 503, times: 2 })
  announceMatch(match)
  // The user is waiting at the monch2 table in the open lobby. It stays open while the match is
  // just announced, because they may decline, and closes when play really begins.
  await waitUntil(() => expect([friends.state, ludo.state]).toEqual(['closed', 'open']))
  const end = markMatchPlaying(match)
  onTestFinished(() => end())
  await waitUntil(() => expect(ludo.state).toBe('closed'))
})

test('a match with a day for each move leaves the table for a friend open, and the user hears at once when the friend joins', async () => {
  gameSettings(server.standIn.world, me, 'chess').tc = 'daily'
  const daily = await fetchMatch(openMatch(server.standIn, 'chess', [me, reza]).id)
  const table = openRoom(server.standIn, me, 'football', { isPrivate: true })
  await refreshRooms()
  const end = registerMatchOpener({ open: () => true })
  announceMatch(daily)
  end()
  noteOpened(daily.id)
  // It has less than an hour left.
  const leave = markMatchPlaying({ ...daily, deadline_at: Date.now() + MINUTE })
  onTestFinished(() => leave())
  // The match can begin just because the daily match left this table open. Its announcement
  // becomes a question right away, whereas during a live match it would be held back and shown as
  // an alert.
  takeSeat(server.standIn, table, reza)
  announceMatch(await fetchMatch(table.match!))
  expect(useWaitedMatches.getState().asked).toMatchObject({ id: table.match })
})

test('a match that a blocked person begins with the user neither opens nor is announced', async () => {
  server.standIn.trouble({ on: 'POST /blocks', drop: 'before', times: 99 })
  useBlocksStore.getState().block(reza.id)
  const [friendRoom, other] = ['football', 'chess'].map((game) => openRoom(server.standIn, me, game, { isPrivate: true }))
  await refreshRooms()
  const opened = vi.fn((_: GameMatch) => true)
  const end = registerMatchOpener({ open: (match) => opened(match) })
  takeSeat(server.standIn, friendRoom!, reza)
  await refreshRooms()
  // The client must have loaded Reza's match before the other one begins. The match with a
  // stranger then shows that the opener works, so the single call means that Reza's was held back
  // on purpose.
  await waitUntil(() => expect(countCalls(`/games/matches/${friendRoom!.match}`, 'GET')).toBeGreaterThan(0))
  takeSeat(server.standIn, other!, server.standIn.world.addUser())
  await refreshRooms()
  await waitUntil(() => expect(opened).toHaveBeenCalled())
  end()
  expect(opened.mock.calls).toMatchObject([[{ id: other!.match }]])
})

test('a user who returns to a running match leaves no open table behind', async () => {
  const running = openRoom(server.standIn, me, 'monch2')
  takeSeat(server.standIn, running, reza)
  const state = openLobby('', { game: 'monch2', isPublic: true })
  // The lobby has opened a table of its own, since the client hasn't heard of the running match
  // yet. When the hub brings that match, the table is no longer needed and has to close.
  await waitUntil(() => expect(state().table).not.toBeNull())
  await refreshGamesHub()
  await waitUntil(() => expect(state().found).toMatchObject({ id: running.match }))
  await waitUntil(() => expect(ownRooms().filter(({ state: now }) => now === 'open')).toEqual([]))
})

test.each([
  ['a user who has left the screen of a running match returns to it, and no other table is opened', '', false, true],
  ['a user who asks for another game gets one, even if an earlier match is still running', '?again=1', false, false],
  ['a user who has just given up a match isn’t taken back to it, even if the server learns about it late', '', true, false],
])('%s', async (_, query, givesUp, isLedBack) => {
  for (const room of roomsOf(server.standIn)) room.state = 'closed'
  const running = openRoom(server.standIn, me, 'monch2')
  takeSeat(server.standIn, running, reza)
  await refreshGamesHub()
  noteOpened(running.match!)
  // The resignation doesn't reach the server, which goes on reporting the match as running. The
  // client has to remember by itself that the user gave it up.
  server.standIn.trouble({ on: 'POST /games/ludo/matches/:id/leave', drop: 'before' })
  const left = givesUp && leaveMatch('monch2', running.match!)
  const state = openLobby(query, { game: 'monch2', isPublic: true })
  // The lobby ends up with either a match or a table. Waiting for whichever comes first lets the
  // same steps serve the three cases.
  await waitUntil(() => expect(state().found ?? state().table).not.toBeNull())
  expect(state().found?.id).toBe(isLedBack ? running.match : undefined)
  expect(countCalls('/games/rooms', 'POST')).toBe(isLedBack ? 0 : 1)
  await waitFor<unknown>(left)
})

test.each([
  ['?friend=1', { mode: 'table', folded: false }],
  ['?again=1', { mode: 'queue', folded: false }],
])('%s works even if the user already has an open table', async (query, then) => {
  openLobby()
  await lobby.openTable()
  expect(openLobby()()).toMatchObject({ mode: 'table', folded: true })
  // For friend=1 the existing table is unfolded, and for again=1 the search begins beside it. In
  // neither case is a second table made, as the list with one entry shows.
  expect(openLobby(query)()).toMatchObject(then)
  expect(ownRooms()).toMatchObject([{ state: 'open' }])
})

test('a friend’s table stays open during a search, and a match there ends the search', async () => {
  const state = openLobby()
  await lobby.openTable()
  const [room] = ownRooms()
  lobby.search()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
  lobby.stopSearch()
  // Stopping the search returns to mode table, not idle, because the table for a friend was open
  // all along.
  expect(state()).toMatchObject({ mode: 'table', table: { id: room!.id } })
  lobby.search()
  await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBeGreaterThan(1))
  takeSeat(server.standIn, room!, reza)
  await refreshRooms()
  await waitUntil(() => expect(state()).toMatchObject({ mode: 'idle', drawn: false, found: { id: room!.match } }))
  // The match came from the table, so the user would still be in the queue and could be given a
  // second opponent. The last request about the queue therefore has to be the one that gives up
  // the place.
  await waitUntil(() => expect(server.standIn.calls.findLast(({ path }) => path === '/games/football/queue')?.method).toBe('DELETE'))
})

test('no table opens if its settings couldn’t be saved, because a friend would play another kind of match', async () => {
  // Saving the kind of match fails here, so openTable stops before it creates anything on the
  // server.
  const state = openLobby('', { saveMatchKind: async () => null })
  await lobby.openTable()
  expect([state().mode, state().notice, ownRooms()]).toEqual(['idle', 'lobby.table.failed', []])
})

test.each([
  [
    'a search has just ended without an opponent',
    async () => {
      lobby.search()
      await waitUntil(() => expect(lobby.store.getState().nobody).toBe(true))
    },
  ],
  [
    'a table has just expired',
    async () => {
      await lobby.openTable()
      ownRooms()[0]!.state = 'closed'
      await fetchRoom(lobby.store.getState().table!.id)
      expect(lobby.store.getState().table).toBeNull()
    },
  ],
])('a match that begins when %s opens, even if the user had cancelled an earlier search', async (_, waitInVain) => {
  // With longestMs at 0 a search that finds nobody ends almost at once, which the first case
  // needs.
  const state = openLobby('', { longestMs: 0 })
  lobby.search()
  // A cancelled search makes the client ask before it opens a match that arrives late. The wait
  // that follows shows that the user wants to play again, so that caution has to end, even though
  // the wait itself brought nothing.
  lobby.stopSearch()
  await waitInVain()
  const { id } = openMatch(server.standIn, 'football', [me, reza])
  announceMatch(await fetchMatch(id))
  expect(state().found).toMatchObject({ id })
})

test('joining a table right after a cancelled search opens the match without asking', async () => {
  const state = openLobby()
  lobby.search()
  lobby.stopSearch()
  const room = openRoom(server.standIn, reza, 'football')
  await lobby.join(room.id)
  expect(state().found).toMatchObject({ id: room.match })
  // The join is a new decision by the user, and replaces the earlier cancellation.
  expect(useWaitedMatches.getState().asked).toBeNull()
})

test('a user who leaves a table while joining it keeps no seat there', async () => {
  const room = openRoom(server.standIn, reza, 'monch')
  const letGo = server.standIn.hold('POST /games/rooms/:id/join')
  const state = openLobby(`?room=${room.id}`, { game: 'monch', isPublic: true })
  // The seat exists on the server while the response is still held: hold delays the answer, not
  // the work. So at leaveTable the user has a seat that the lobby hasn't been told about.
  await waitUntil(() => expect(room.players).toContain(me.id))
  lobby.leaveTable()
  await letGo()
  // After the late response the seat has to be given back, so that Reza doesn't wait for a player
  // who has gone.
  await waitUntil(() => expect(room.players).toEqual([reza.id]))
  expect(state()).toMatchObject({ mode: 'idle', table: null })
})

describe('in the background', () => {
  const page = Object.assign(new EventTarget(), { hidden: false })
  const setVisible = (shown: boolean) => {
    // The property has to change before the event is sent, because listeners read document.hidden
    // when they are called.
    page.hidden = !shown
    page.dispatchEvent(new Event('visibilitychange'))
  }
  beforeEach(() => {
    page.hidden = false
    vi.stubGlobal('document', page)
  })
  afterEach(() => {
    // The lobby is closed while the simulated document is still in place, and then replaced by a
    // function that does nothing. The outer afterEach runs later and would otherwise close the
    // same lobby a second time, without a document.
    closeLobby()
    closeLobby = () => {}
    vi.stubGlobal('document', undefined)
  })

  test('a search gives up its place in the queue, and gets a new one when the user returns', async () => {
    const state = openLobby()
    lobby.search()
    const isWaiting = () => [...queuesOf(server.standIn.world, 'football').values()].some((queue) => queue.has(me.id))
    await waitUntil(() => expect(isWaiting()).toBe(true))
    setVisible(false)
    await waitUntil(() => expect(isWaiting()).toBe(false))
    // With the user gone from the queue, Reza's search finds nobody and he stays there himself.
    // That is what gives the user an opponent as soon as they return.
    expect(searchMatch(server.standIn, reza, 'football')).toBeNull()
    setVisible(true)
    await waitUntil(() => expect(state().found).toMatchObject({ game: 'football' }))
  })

  test.each([
    ['a search', 'football' as const, false],
    ['the wait at a public table', 'monch2' as const, true],
  ])('%s ends if the user returns after an hour, because they no longer expect a match', async (_, game, isPublic) => {
    const state = openLobby('', { game, isPublic })
    if (!isPublic) lobby.search()
    const isWaiting = () => countCalls('/games/football/queue', 'POST') > 0 || state().table !== null
    await waitUntil(() => expect(isWaiting()).toBe(true))
    setVisible(false)
    await waitFor(refreshRooms())
    sleep(HOUR)
    // Empties the record in place, so the counts at the end include just what was sent after the
    // user came back.
    server.standIn.calls.length = 0
    setVisible(true)
    // Leaves ten seconds in which a new search or table could start by mistake. Both counts have
    // to be 0, and the notice tells the user why they are no longer waiting.
    await advanceTime(10 * SECOND)
    expect(state()).toMatchObject({ mode: 'idle', table: null, notice: 'lobby.search.ended' })
    expect([countCalls('/games/football/queue', 'POST'), countCalls('/games/rooms', 'POST')]).toEqual([0, 0])
  })

  test('the user gets the match that began while they were away, even if an earlier response doesn’t contain it yet', async () => {
    const state = openLobby()
    await refreshGamesHub()
    lobby.search()
    await waitUntil(() => expect(countCalls('/games/football/queue', 'POST')).toBe(1))
    // This response is made before the match exists and is delivered after the user has returned.
    // It mustn't be taken as proof that there is no match; a newer reading has to follow.
    const letGo = server.standIn.hold('GET /games/active')
    void refreshGamesHub()
    await waitFor(letGo.reached)
    const { id } = openMatch(server.standIn, 'football', [me, reza])
    setVisible(false)
    setVisible(true)
    letGo()
    await waitUntil(() => expect(state().found).toMatchObject({ id }))
    // Still 1, so the match was found in the list of running matches, and the search wasn't sent
    // to the queue again after the return.
    expect(countCalls('/games/football/queue', 'POST')).toBe(1)
  })

  test('a search request that was still pending leaves no place in the queue', async () => {
    const letGo = server.standIn.hold('POST /games/football/queue')
    openLobby()
    lobby.search()
    await waitFor(letGo.reached)
    setVisible(false)
    await waitUntil(() => expect(countCalls('/games/football/queue', 'DELETE')).toBe(1))
    letGo()
    // As with a cancelled search, hiding the app sends one DELETE at once and another when the
    // late response shows that the request went through. There must be no new POST as long as the
    // user is away.
    await waitUntil(() => expect(countCalls('/games/football/queue', 'DELETE')).toBe(2))
    expect(countCalls('/games/football/queue', 'POST')).toBe(1)
  })

  test.each([
    ['loses the user’s seat, and the user gets a new table on return', false],
    ['keeps the user’s seat if others were invited to it, even before it had opened', true],
  ])('a public table %s', async (_, calls) => {
    for (const room of roomsOf(server.standIn)) room.state = 'closed'
    const letGo = server.standIn.hold('POST /games/rooms')
    const state = openLobby('', { game: 'monch2', isPublic: true })
    await waitFor(letGo.reached)
    // The invitation comes while the table is still being created. It has to be remembered until
    // the table exists, so that hiding the app doesn't give it up.
    if (calls) lobby.inviteOthers()
    await letGo()
    await waitUntil(() => expect(state().table).not.toBeNull())
    const [table] = ownRooms()
    setVisible(false)
    if (calls) expect(state().table?.id).toBe(table!.id)
    else await waitUntil(() => expect(table!.state).toBe('closed'))
    setVisible(true)
    await waitUntil(() => expect(state().table).not.toBeNull())
    // With an invitation it is the same table, since others may be coming to it. Without one, the
    // old table was closed in the background and the id is a new one.
    expect(state().table!.id === table!.id).toBe(calls)
  })

  test('a friend’s private table keeps the seat of a user who has joined it by its code', async () => {
    const state = openLobby('', { game: 'monch', isPublic: true })
    await waitUntil(() => expect(state().table).not.toBeNull())
    const { id } = openRoom(server.standIn, reza, 'monch', { isPrivate: true })
    await lobby.join(id)
    setVisible(false)
    // Somebody else's private table is one the user came to on purpose, so hiding the app doesn't
    // cost them the seat, as it would at a public table.
    expect(state().table?.id).toBe(id)
  })

  test('a user who returns before the network is told nothing, and no table opens until there is a response', async () => {
    const state = openLobby('', { game: 'monch2', isPublic: true })
    await waitUntil(() => expect(state().table).not.toBeNull())
    setVisible(false)
    const made = countCalls('/games/rooms', 'POST')
    const callsBefore = countCalls('/games/rooms', 'GET')
    // Without a path, the trouble applies to requests in general, as when the phone has no
    // connection yet.
    server.standIn.trouble({ drop: 'before', times: 99 })
    setVisible(true)
    // Waits until the lobby has tried to read the list. Opening a table without knowing the others
    // could leave two people waiting apart, so the number of tables requested must not grow before
    // there is an answer.
    await waitUntil(() => expect(countCalls('/games/rooms', 'GET')).toBeGreaterThan(callsBefore))
    expect([state().notice, countCalls('/games/rooms', 'POST')]).toEqual([null, made])
  })

  test('a user who leaves again before there is a response gets a table only on the next return', async () => {
    const state = openLobby('', { game: 'monch2', isPublic: true })
    await waitUntil(() => expect(state().table).not.toBeNull())
    setVisible(false)
    const made = countCalls('/games/rooms', 'POST')
    const letGo = server.standIn.hold('GET /games/rooms')
    setVisible(true)
    await waitFor(letGo.reached)
    setVisible(false)
    await letGo()
    // Lists arrive while the user is away for the second time. They must not complete the return
    // that was broken off; a table is requested after the next one.
    for (let reads = 0; reads < 3; reads++) await refreshRooms()
    expect(countCalls('/games/rooms', 'POST')).toBe(made)
    setVisible(true)
    await waitUntil(() => expect(state().table).not.toBeNull())
  })

  test('a user who returns goes to the friend who was told the code, not to a stranger who has come before', async () => {
    const state = openLobby('', { game: 'monch', isPublic: true })
    await waitUntil(() => expect(state().table).not.toBeNull())
    lobby.inviteOthers()
    await waitUntil(() => expect(ownRooms().filter((room) => room.state === 'open')).toMatchObject([{ private: true }]))
    const [friendRoom] = ownRooms().filter((room) => room.state === 'open')
    lobby.endInvitation()
    await waitUntil(() => expect(isFoundByStrangers()).toBe(true))
    await waitUntil(() => expect(state().table).not.toBeNull())
    // A stranger sits down at the public table, so the user has company there. Normally that would
    // be a reason to go back to it.
    takeSeat(server.standIn, ownRooms().find((room) => !room.private && room.state === 'open')!, server.standIn.world.addUser())
    await refreshRooms()
    setVisible(false)
    // The friend comes while the user is away. On return there are two tables with somebody
    // waiting, and the one whose code was given out has to win.
    takeSeat(server.standIn, friendRoom!, reza)
    setVisible(true)
    await waitUntil(() => expect(state().table?.id).toBe(friendRoom!.id))
    await waitUntil(() => expect(isFoundByStrangers()).toBe(false))
    expect(friendRoom!.players).toEqual([me.id, reza.id])
  })

  test('a user who was waiting at a table with others gets a seat there again', async () => {
    for (const room of roomsOf(server.standIn)) room.state = 'closed'
    const state = openLobby('', { game: 'monch', isPublic: true })
    await waitUntil(() => expect(state().table).not.toBeNull())
    const [table] = ownRooms()
    takeSeat(server.standIn, table!, reza)
    await refreshRooms()
    setVisible(false)
    await waitUntil(() => expect(table!.players).toEqual([reza.id]))
    setVisible(true)
    // The user's seat was given up in the background, so they sit down again behind Reza. The
    // table stayed open because he was still there, and the lobby returns to it instead of opening
    // a new one.
    await waitUntil(() => expect(table!.players).toEqual([reza.id, me.id]))
    await waitUntil(() => expect(state().table?.id).toBe(table!.id))
  })
})
