import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { openRoom, roomsOf, sitDown } from '../../../../dev/server/matches/rooms'
import { invite, invitesTo } from '../../../../dev/server/routes/invites'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { userCard } from '../../../../dev/server/town/card'
import type { User } from '../../../../dev/server/world'
import { useGamesHub } from '../hub/hubStore'
import { refreshRooms } from '../hub/refreshHub'
import { openTablesOfMine } from '../hub/rooms'
import { createRematch, REMATCH_MS, type RematchSetup } from './rematch'

const server = standInForTests()
const enter = vi.fn()
let me: User
let reza: User
let other: Person
let close = () => {}

function end(setup: Partial<RematchSetup> = {}) {
  const rematch = createRematch({ game: 'chess', others: [other], enter, ...setup })
  close = rematch.open()
  return { now: rematch.store.getState, again: rematch.again, leave: rematch.leave }
}
/** Where one of the two sits. */
const rooms = () => roomsOf(server.standIn).filter(({ players }) => players.includes(me.id) || players.includes(reza.id))
const tables = () => rooms().map(({ players, state }) => [state, ...players])

/** The time of the waiting passes only when a test says so, or `vi.waitFor` waits. */
const onlyWhenTold = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

beforeEach(async () => {
  // Everything is asked over the API.
  vi.stubGlobal('WebSocket', { OPEN: 1 })
  me = await server.signIn()
  reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  other = toPersonCached(userCard(server.standIn.world, reza, me))!
  useGamesHub.setState(useGamesHub.getInitialState(), true)
  enter.mockClear()
})
afterEach(() => {
  close()
  vi.useRealTimers()
})

test('who asks first waits at a table like the last one, and the match opens when the other sits down', async () => {
  const save = vi.fn(async () => {})
  const { now, again } = end({ save })
  again()
  again()
  await vi.waitFor(() => expect(tables()).toEqual([['open', me.id]]))
  expect([now().step, save.mock.calls.length]).toEqual(['waiting', 1])
  sitDown(server.standIn, rooms()[0]!, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ game: 'chess' })))
})

test('who is asked sees it at the end of the match, and says yes with one tap', async () => {
  const { now, again } = end()
  const room = openRoom(server.standIn, reza, 'chess')
  openRoom(server.standIn, server.standIn.world.addUser(), 'chess')
  await refreshRooms()
  expect(now()).toMatchObject({ step: 'asked', by: { id: reza.id } })
  again()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: room.match })))
})

test('another match with the same person, which runs already, doesn’t take the place of the end', async () => {
  sitDown(server.standIn, openRoom(server.standIn, reza, 'chess'), me)
  await refreshRooms()
  const { again } = end()
  again()
  await vi.waitFor(() => expect(openTablesOfMine()).toHaveLength(1))
  const table = rooms().find(({ state }) => state === 'open')!
  sitDown(server.standIn, table, reza)
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalled())
  expect(enter).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: table.match }))
})

test('where both have opened a table, the younger is given up', async () => {
  const { again } = end()
  await refreshRooms()
  openRoom(server.standIn, reza, 'chess')
  again()
  await vi.waitFor(() => expect(tables()).toHaveLength(2))
  await refreshRooms()
  await vi.waitFor(() => expect(enter).toHaveBeenCalledOnce())
  await vi.waitFor(() => expect(tables()).toEqual([['started', reza.id, me.id]]))
})

test('who has left the end of the match is invited, and waited for only so long', async () => {
  onlyWhenTold()
  const { now, again } = end()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  vi.advanceTimersByTime(REMATCH_MS / 2)
  await expect.poll(() => now()).toMatchObject({ step: 'waiting', invited: true })
  expect(invitesTo(server.standIn.world, reza)).toMatchObject([{ from: me.id, game: 'chess' }])
  vi.advanceTimersByTime(REMATCH_MS / 2)
  expect(now().step).toBe('over')
  await expect.poll(() => tables()).toEqual([])
})

test('whoever was invited not long ago can’t be called back, and isn’t waited for', async () => {
  onlyWhenTold()
  invite(server.standIn, me, reza, 'chess')
  const { now, again } = end()
  again()
  await expect.poll(openTablesOfMine).toHaveLength(1)
  vi.advanceTimersByTime(REMATCH_MS / 2)
  await expect.poll(() => now()).toMatchObject({ step: 'over', invited: false })
})

test('a table that nobody has come to yet can be waited at; one is given up by whoever goes elsewhere', async () => {
  const alone = vi.fn(() => true)
  onlyWhenTold()
  const first = end({ game: 'monch', alone })
  first.again()
  await vi.waitFor(() => expect(alone).toHaveBeenCalledExactlyOnceWith(rooms()[0]!.id))
  close()
  expect(tables()).toEqual([['open', me.id]])

  end().again()
  await expect.poll(() => tables()).toHaveLength(2)
  close()
  await expect.poll(() => tables()).toEqual([['open', me.id]])
})

test('a table that takes long to be made is still waited at', async () => {
  const alone = vi.fn(() => true)
  onlyWhenTold()
  const letGo = server.standIn.hold('POST /games/rooms')
  const { now, again } = end({ game: 'monch', alone })
  again()
  await expect.poll(() => tables()).toHaveLength(1)
  vi.advanceTimersByTime(REMATCH_MS / 5)
  expect(now().step).toBe('waiting')
  await letGo()
  await vi.waitFor(() => expect(alone).toHaveBeenCalledOnce())
})

test('who would rather play somebody else has left the table before the next place looks for one', async () => {
  const { now, again, leave } = end({ game: 'monch2' })
  again()
  await expect.poll(() => openTablesOfMine()).toHaveLength(1)
  leave()
  expect([now().step, openTablesOfMine()]).toEqual(['idle', []])
  await expect.poll(() => tables()).toEqual([])
})
