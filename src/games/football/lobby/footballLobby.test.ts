import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useGamesHub } from '#/games/platform/hub/hubStore'
import { refreshRooms } from '#/games/platform/hub/refreshHub'
import { openMatch } from '../../../../dev/server/matches/matches'
import { lookForMatch } from '../../../../dev/server/matches/queue'
import { openRoom, type Room, roomsOf, sitDown } from '../../../../dev/server/matches/rooms'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { useFootballStore } from '../footballStore'
import { createFootballLobby } from './footballLobby'
import { readLobbyAddress } from './lobbyAddress'

const server = standInForTests()
const navigate = vi.fn()
let me: User
let reza: User
let lobby: ReturnType<typeof createFootballLobby>
/**
 * Does nothing until a lobby has been opened, so `open` and `afterEach` can call it without a
 * check.
 */
let close = () => {}

/**
 * Ends the lobby before, so that two never listen at once. A second call within a test plays a
 * person who comes back: a friend's table that is kept in the football store is picked up again.
 */
function open(query = '') {
  close()
  lobby = createFootballLobby(readLobbyAddress(query), 'entry', navigate)
  close = lobby.open()
  return lobby.store.getState
}
const calls = (path: string, method: string) => server.standIn.calls.filter((call) => call.path === path && call.method === method).length
const rooms = () => roomsOf(server.standIn)

beforeEach(async () => {
  // Everything is asked over the API.
  vi.stubGlobal('WebSocket', { OPEN: 1 })
  // Without a session the lobby neither searches nor opens a table, and ignores the room in its
  // address.
  me = await server.signIn()
  reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  // `true` replaces the whole state instead of merging into it, so nothing of the last test stays.
  useGamesHub.setState(useGamesHub.getInitialState(), true)
  useFootballStore.setState(useFootballStore.getInitialState(), true)
  navigate.mockClear()
})
afterEach(() => close())

// Reza waits first, so the search's first question already brings the match. `drawn` is true
// because the mode was still `queue` when it came. The later `join` does reach a match too, but
// `takeMatch` drops it once `found` is set; `toBe` checks that it is still the same object.
test('a search ends with whoever waits, and a later match changes nothing', async () => {
  lookForMatch(server.standIn, reza, 'football')
  const state = open()
  lobby.search()
  expect(state()).toMatchObject({ mode: 'queue', folded: false })
  await vi.waitFor(() => expect(state()).toMatchObject({ mode: 'idle', drawn: true, found: { game: 'football' } }))
  const { found } = state()
  const other = openRoom(server.standIn, reza, 'football')
  await lobby.join(other.id)
  expect(state().found).toBe(found)
})

// The match begins before `open` subscribes, so no event can bring it. Only `rematch=1` makes the
// lobby look for it among the running matches.
test('a rematch that began before anybody listened is found', async () => {
  const { id } = openMatch(server.standIn, 'football', [reza, me])
  const state = open('?rematch=1')
  await vi.waitFor(() => expect(state().found).toMatchObject({ id }))
})

test('without a connection the search goes on; where the cup isn’t open it ends, and nothing is taken back', async () => {
  server.standIn.trouble({ on: 'POST /games/football/queue', status: 500 })
  const state = open()
  lobby.search()
  await vi.waitFor(() => expect(state().notice).toBe('football.lobby.offline'))
  // An error that isn't the cup's refusal keeps the mode at `queue`; the loop asks again after
  // four seconds.
  expect(state().mode).toBe('queue')
  lobby.stopSearch()
  await vi.waitFor(() => expect(calls('/games/football/queue', 'DELETE')).toBe(1))

  const inCup = open('?cup=77')
  lobby.search()
  await vi.waitFor(() => expect(inCup()).toMatchObject({ mode: 'idle', cupId: null, notice: 'football.lobby.cup.refused' }))
  // The one call is that of `stopSearch` above. A refused cup ends the search without leaving the
  // queue.
  expect(calls('/games/football/queue', 'DELETE')).toBe(1)
})

test('a table for a friend waits, also while the person is away, until the friend sits down', async () => {
  open()
  await lobby.openTable()
  const [room] = rooms()
  expect(useFootballStore.getState().friendRoom).toMatchObject({ id: room!.id, code: room!.code })

  const back = open()
  // Nobody asked for this table in the address; it comes from the football store, so it starts
  // folded.
  expect(back()).toMatchObject({ mode: 'room', folded: true, roomId: room!.id })
  sitDown(server.standIn, room!, reza)
  // Brings the room's new state into the hub store. The lobby's subscription sees the change,
  // fetches the match of the started room and takes it, with `drawn` false because the mode was
  // `room`.
  await refreshRooms()
  await vi.waitFor(() => expect(back()).toMatchObject({ mode: 'idle', drawn: false, found: { id: room!.match } }))
  expect(useFootballStore.getState().friendRoom).toBeNull()
})

test('a table that is given up while it is being made is closed again', async () => {
  const state = open()
  // Not awaited, so that the next two calls come while the room is still being made. The second
  // `openTable` finds the mode at `room` and only changes `ticket`, hence a single POST.
  // `leaveTable` has no room id to leave yet, but raises `order`; the late reply then no longer
  // fits, and its room is left at once.
  const made = lobby.openTable()
  await lobby.openTable(true)
  lobby.leaveTable()
  await made
  await vi.waitFor(() => expect(calls('/games/rooms', 'POST')).toBe(1))
  await vi.waitFor(() => expect(rooms()[0]!.state).toBe('closed'))
  expect(state()).toMatchObject({ mode: 'idle', roomId: null })
})

test('whoever comes to a friend’s table waits nowhere else', async () => {
  open()
  await lobby.openTable()
  const [own] = rooms()
  const theirs = openRoom(server.standIn, reza, 'football', { isPrivate: true })

  const state = open(`?room=${theirs.id}`)
  expect(state()).toMatchObject({ mode: 'room', folded: false, roomId: theirs.id })
  await vi.waitFor(() => expect(own!.state).toBe('closed'))
  // No search ran here. Coming to a table leaves the queue regardless, since a search that was
  // just left may still go on at the server.
  await vi.waitFor(() => expect(calls('/games/football/queue', 'DELETE')).toBe(1))
  expect(useFootballStore.getState().friendRoom).toBeNull()
})

test('a lost reply to a code is no closed table', async () => {
  const state = open()
  const table = openRoom(server.standIn, reza, 'football')
  // The seat is taken through `askAgain`, so one lost reply must end in the match and not in a
  // `codeError`.
  server.standIn.trouble({ on: 'POST /games/rooms/:id/join', drop: 'after' })
  lobby.enterCode()
  await lobby.findTable(table.code)
  expect(state()).toMatchObject({ codeError: null, found: { id: table.match } })
})

test('what has passed isn’t brought back, and odd addresses ask for nothing', () => {
  // Its time was up a millisecond ago, and `open` doesn't remove it from the store, so each
  // address below is also tried with this stale table.
  useFootballStore.getState().setFriendRoom({ id: 5, code: '123456', until: Date.now() - 1 })
  // 0 and -4 aren't positive, x gives NaN and 1e99 is no safe integer, so none is a room; `again`
  // counts only as 1. The query stands in the comparison so that a failure names it.
  for (const query of ['', '?room=0', '?room=-4', '?room=x', '?room=1e99', '?tab=cups&again=yes'])
    expect([query, open(query)().mode]).toEqual([query, 'idle'])
})

test('where a code leads', async () => {
  // Makes a private table of Reza's and changes the server's own record of it.
  const table = (change: Partial<Room> = {}, game = 'football') =>
    Object.assign(openRoom(server.standIn, reza, game, { isPrivate: true }), change)
  const state = open()
  const enter = async (code: string) => {
    // Needed before each code: `findTable` drops its answer unless `entering` is set, and a table
    // that was found may have cleared it.
    lobby.enterCode()
    await lobby.findTable(code)
    return state()
  }
  expect(await enter('000000')).toMatchObject({ codeError: 'football.lobby.code.bad', entering: true })
  // A table of another game gets the same answer as a code that doesn't exist.
  expect(await enter(table({}, 'chess').code)).toMatchObject({ codeError: 'football.lobby.code.bad' })
  expect(await enter(table({ state: 'closed' }).code)).toMatchObject({ codeError: 'football.lobby.code.gone' })

  const full = table()
  sitDown(server.standIn, full, server.standIn.world.addUser())
  await enter(full.code)
  // With both seats taken the code leads to watching. The lobby's history entry is replaced.
  expect(navigate).toHaveBeenCalledWith(`/football?match=${full.match}&watch=1`, { replace: true })

  const free = table()
  // Somebody else's private table isn't joined at once: it waits in `asked` until `join` takes the
  // seat.
  expect(await enter(free.code)).toMatchObject({ entering: false, asked: { id: free.id }, found: null })
  await lobby.join(free.id)
  expect(state()).toMatchObject({ asked: null, found: { id: free.match } })
})
