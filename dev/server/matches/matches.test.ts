import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { LUDO_HOME } from '#/games/ludo/rules/ludoGrid'
import type { LudoState } from '#/games/ludo/rules/ludoState'
import { acceptInvite, createInvite, invitesTo } from '../routes/invites'
import { currentBoard } from '../routes/ranking'
import { startStandIn } from '../standIn'
import { blocksOf } from '../town/bonds'
import type { User } from '../world'
import { changesSince, gameSettings, type Match, matchById, matchCard, openMatch, playAction, sendReaction, setAway } from './matches'
import { searchMatch } from './queue'
import { openRoom, roomById, takeSeat } from './rooms'

let server: Awaited<ReturnType<typeof startStandIn>>
let [sara, reza]: User[] = []
let match: Match
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())
beforeEach(() => {
  // Time passes only when a test says so.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { world } = server.standIn
  ;[sara, reza] = [world.addUser({ name: 'Sara' }), world.addUser({ name: 'Reza' })]
  match = openMatch(server.standIn, 'monch2', [sara, reza])
})
afterEach(() => void vi.useRealTimers())

const currentMatch = () => matchById(server.standIn, match.id)
const presence = () => matchCard(server.standIn.world, currentMatch()).players.map((player) => player.presence)
const pass = (seconds: number) => {
  match.turnAt -= seconds * 1000
  for (const seat of match.seats) seat.heardAt -= seconds * 1000
}

test('a step counts once, by the player whose turn it is, on the board that they saw', () => {
  const roll = (user: User, version: number) => () => playAction(server.standIn, user, match.id, 'roll', { version })
  expect(roll(reza!, 0)).toThrow('not_your_turn')
  expect(roll(sara!, 0)()).toMatchObject({ steps: [{ version: 1, seat: 3, pawn: null }] })
  expect(roll(sara!, 0)).toThrow('stale_turn')
  expect(changesSince(server.standIn.world, currentMatch(), 0, sara!)).toMatchObject({ version: 1, events: [{ version: 1 }] })
  expect(changesSince(server.standIn.world, currentMatch(), 1, sara!).events).toEqual([])
})

test('the computer plays for a player who is late, and at once for one who is away', () => {
  pass(14)
  expect(currentMatch().version).toBe(0)
  pass(2)
  expect(currentMatch().version).toBe(1)
  expect(presence()[0]).toBe('away')
  setAway(server.standIn, sara!, match.id, { away: true })
  setAway(server.standIn, reza!, match.id, { away: true, out: true })
  expect(presence()).toEqual(['away', 'out'])
  const { version } = currentMatch()
  match.turnAt -= 30_000
  expect(currentMatch().version).toBeGreaterThan(version + 5)
  setAway(server.standIn, reza!, match.id, { away: false })
  expect(presence()).toEqual(['away', 'here'])
  for (const seat of match.seats) seat.heardAt -= 61_000
  expect(presence()).toEqual(['gone', 'gone'])
})

test('the computer plays at once for a player whose phone has been silent for a minute, unless both phones are', () => {
  pass(61)
  match.turnAt = Date.now() - 5000
  expect(currentMatch().version).toBe(0)
  match.seats[1]!.heardAt = Date.now()
  expect(currentMatch().version).toBeGreaterThan(0)
})

test('a match without any players present ends', () => {
  match.turnAt -= 24 * 3_600_000
  expect(currentMatch()).toMatchObject({
    state: 'done',
    result: { void: false, players: [{ coins: expect.any(Number), xp: 40 }, { xp: 40 }] },
  })
})

test('the first to finish can leave with their prize while the others play on', () => {
  const { world } = server.standIn
  const [omid, leila] = [world.addUser({ name: 'Omid' }), world.addUser({ name: 'Leila' })]
  match = openMatch(server.standIn, 'monch', [sara!, reza!, omid, leila])
  match.hasBegun = true
  const board = match.board as LudoState
  const { seat } = match.seats[0]!
  match.board = { ...board, ranking: [seat], progress: board.progress.with(seat, Array(4).fill(LUDO_HOME)) }
  const leave = (user: User) => playAction(server.standIn, user, match.id, 'leave', {})
  leave(sara!)
  expect(matchCard(world, currentMatch(), sara!)).toMatchObject({ state: 'playing', me: { state: 'done' } })
  leave(reza!)
  leave(omid)
  expect(currentMatch().result!.players.map(({ user_id, place, coins, xp }) => [user_id, place, coins, xp])).toEqual([
    [sara!.id, 1, 30, 40],
    [reza!.id, 3, 0, 0],
    [omid.id, 4, 0, 0],
    [leila.id, 2, 12, 40],
  ])
})

test('two users can’t earn without end by giving up in turn', () => {
  const { standIn } = server
  const giveUp = (hasBegun: boolean) => {
    match = openMatch(standIn, 'chess', [sara!, reza!])
    match.hasBegun = hasBegun
    playAction(standIn, reza!, match.id, 'leave', {})
    const { result, coins_now } = matchCard(standIn.world, match, sara!) as ReturnType<typeof matchCard> & { coins_now: boolean }
    return [result!.players.find(({ user_id }) => user_id === sara!.id)!.coins, coins_now]
  }
  expect(giveUp(false)).toEqual([0, false])
  expect(Array.from({ length: 11 }, () => giveUp(true))).toEqual([...Array(10).fill([30, true]), [0, false]])
  vi.setSystemTime(Date.now() + 1)
  expect(currentBoard(standIn, 'chess', 'week').map(({ user, wins }) => [user.id, wins])).toEqual([
    [sara!.id, 10],
    [reza!.id, 0],
  ])
})

test('a match of a game without rules here ends void', () => {
  match = openMatch(server.standIn, 'hokm', [sara!, reza!])
  expect(currentMatch().state).toBe('playing')
  pass(301)
  expect(currentMatch()).toMatchObject({ state: 'void', result: { void: true } })
})

test('in a daily game, a player whose app is in the background hears of each turn and of a draw', () => {
  const { standIn } = server
  match = openMatch(standIn, 'chess', [sara!, reza!], null, null, { tc: 'daily' })
  const [white, black] = match.seats.map(({ user }) => standIn.world.users.get(user!)!) as [User, User]
  const play = (user: User, action: string, data: object) =>
    playAction(standIn, user, match.id, action, { version: match.version, ...data })
  const listening = vi.spyOn(standIn.realtime, 'isListening').mockReturnValue(true)
  setAway(standIn, black, match.id, { away: true })
  play(white, 'play', { uci: 'e2e4' })
  play(black, 'play', { uci: 'e7e5' })
  play(white, 'draw', { answer: 'offer' })
  play(black, 'draw', { answer: 'accept' })
  listening.mockRestore()
  const notified = standIn.world.dataOf('notifications', () => new Map<number, { type: string; params: object }[]>())
  expect(notified.get(white.id)).toBeUndefined()
  expect(notified.get(black.id)!.map(({ type, params }) => [type, params])).toEqual([
    ['turn.yours', { actor: expect.objectContaining({ id: white.id }), matchId: match.id, deadline: expect.any(Number) }],
    ['game.result', { matchId: match.id }],
  ])
})

test('in a daily game, a player whose network was lost hears of the turn, although the server still takes them for connected', () => {
  const { standIn } = server
  match = openMatch(standIn, 'chess', [sara!, reza!], null, null, { tc: 'daily' })
  const [white, black] = match.seats.map(({ user }) => standIn.world.users.get(user!)!) as [User, User]
  const listening = vi.spyOn(standIn.realtime, 'isListening').mockReturnValue(true)
  pass(9)
  playAction(standIn, white, match.id, 'play', { uci: 'e2e4', version: 0 })
  listening.mockRestore()
  const notified = standIn.world.dataOf('notifications', () => new Map<number, { type: string }[]>())
  expect(notified.get(black.id)).toMatchObject([{ type: 'turn.yours' }])
})

test('whoever cancels a match isn’t notified of its end, but the opponent is', () => {
  const { standIn } = server
  match = openMatch(standIn, 'quiz', [sara!, reza!])
  playAction(standIn, sara!, match.id, 'quit', {})
  const notified = standIn.world.dataOf('notifications', () => new Map<number, { type: string }[]>())
  expect([sara!, reza!].map(({ id }) => notified.get(id)?.map(({ type }) => type))).toEqual([undefined, ['game.result']])
})

test('a quick game doesn’t end an invitation to a daily one, but another daily game does', () => {
  const { standIn } = server
  const minuteLater = () => vi.setSystemTime(Date.now() + 60_000)
  gameSettings(standIn.world, sara, 'chess').tc = 'daily'
  createInvite(standIn, sara!, reza!, 'chess')
  const openAfter = (tc: string) => {
    minuteLater()
    openMatch(standIn, 'chess', [sara!, reza!], null, null, { tc })
    minuteLater()
    return invitesTo(standIn.world, reza!).length
  }
  expect([openAfter('blitz'), openAfter('daily')]).toEqual([1, 0])
})

test('friends who wait for others begin after a minute, and those who come later take over a seat from the computer', () => {
  const { standIn } = server
  const [omid, leila] = [standIn.world.addUser({ name: 'Omid' }), standIn.world.addUser({ name: 'Leila' })]
  const friends = [sara!, reza!, omid, leila]
  const table = openRoom(standIn, sara!, 'monch', { isPrivate: true })
  const waitFor = (seconds: number) => {
    vi.setSystemTime(Date.now() + seconds * 1000)
    return roomById(standIn, table.id).state
  }
  const notified = standIn.world.dataOf('notifications', () => new Map<number, { type: string }[]>())

  // Nobody has come yet.
  expect(waitFor(90)).toBe('open')
  takeSeat(standIn, table, reza!)
  expect(waitFor(59)).toBe('open')
  takeSeat(standIn, table, omid)
  expect([waitFor(59), waitFor(1)]).toEqual(['open', 'started'])
  expect(friends.map(({ id }) => notified.get(id)?.map(({ type }) => type))).toEqual([
    ['game.ready'],
    ['game.ready'],
    ['game.ready'],
    undefined,
  ])

  expect(takeSeat(standIn, table, leila)!.seats.map(({ user }) => user)).toEqual(friends.map(({ id }) => id))
  expect(() => takeSeat(standIn, table, standIn.world.addUser())).toThrow('room_full')
})

test('all whom a user invites to a game for four meet at one table, but not after one of the two has given up or finished there', () => {
  const { standIn } = server
  const [omid, leila, mina] = [standIn.world.addUser(), standIn.world.addUser(), standIn.world.addUser()]
  const sent = [reza!, omid, leila, mina].map((friend) => createInvite(standIn, sara!, friend, 'monch'))
  const accept = (k: number) => acceptInvite(standIn, sent[k]!).match
  match = accept(0)
  expect(accept(1).id).toBe(match.id)
  expect(match.seats.map(({ user }) => user)).toEqual([sara!.id, reza!.id, omid.id, null])
  playAction(standIn, omid, match.id, 'leave', {})
  const next = acceptInvite(standIn, createInvite(standIn, sara!, omid, 'monch')).match
  expect(next.id).not.toBe(match.id)
  for (const { id } of [match, next]) playAction(standIn, sara!, id, 'leave', {})
  vi.setSystemTime(Date.now() + 11_000)
  match = accept(2)
  expect(match.seats.map(({ user }) => user)).toEqual([sara!.id, leila.id, null, null])
  const board = match.board as LudoState
  match.board = { ...board, ranking: [board.seats[0]!] }
  expect(accept(3).seats.map(({ user }) => user)).toEqual([sara!.id, mina.id, null, null])
})

test('a user who invites a friend to a game for four joins the table where that friend already plays', () => {
  const { standIn } = server
  const [omid, leila] = [standIn.world.addUser(), standIn.world.addUser()]
  const invite = (from: User, to: User) => createInvite(standIn, from, to, 'monch')
  const [first, second] = [invite(sara!, omid), invite(omid, leila)]
  match = acceptInvite(standIn, second).match
  expect(acceptInvite(standIn, first).match.seats.map(({ user }) => user)).toEqual([omid.id, leila.id, sara!.id, null])
  const notified = standIn.world.dataOf('notifications', () => new Map<number, { type: string }[]>())
  expect(notified.get(sara!.id)).toMatchObject([{ type: 'game.accepted' }])
})

test.each([
  ['a friend who accepts an invitation joins the public table where the user waits with others', null],
  ['a friend who accepts an invitation doesn’t begin the match of a cup for which the user waits', 'spring'],
])('%s', (_, cup) => {
  const { standIn } = server
  const omid = standIn.world.addUser()
  const invitation = createInvite(standIn, sara!, omid, 'monch')
  takeSeat(standIn, openRoom(standIn, reza!, 'monch', { cup }), sara!)
  match = acceptInvite(standIn, invitation).match
  expect(match.seats.map(({ user }) => user)).toEqual(cup ? [sara!.id, omid.id, null, null] : [reza!.id, sara!.id, omid.id, null])
})

test.each([
  ['friends begin the next match as soon as all are at the table to which one has called', true],
  ['strangers wait for others there', false],
])('%s', (_, isPrivate) => {
  const { standIn } = server
  const [omid, leila] = [standIn.world.addUser(), standIn.world.addUser()]
  const last = openRoom(standIn, sara!, 'monch', { isPrivate })
  match = [reza!, omid, leila].map((friend) => takeSeat(standIn, last, friend)).at(-1)!
  playAction(standIn, leila, match.id, 'leave', {})
  const table = openRoom(standIn, sara!, 'monch', { isPrivate: true })
  sendReaction(standIn, sara!, match.id, `say:table:${table.code}`)
  expect(takeSeat(standIn, table, reza!)).toBeNull()
  const next = takeSeat(standIn, table, omid)?.seats.map(({ user }) => user)
  expect(next).toEqual(isPrivate ? [sara!.id, reza!.id, omid.id, null] : undefined)
})

test.each([
  ['the one who searches', 'chess'],
  ['the one who waits', 'nard'],
])('a block by %s keeps two users from each other’s matches and tables', (by, game) => {
  const { standIn } = server
  const [omid, leila] = [standIn.world.addUser(), standIn.world.addUser()]
  const [one, other] = by === 'the one who searches' ? [leila, omid] : [omid, leila]
  blocksOf(standIn.world, one).block.add(other.id)
  expect([omid, leila].map((user) => searchMatch(standIn, user, game))).toEqual([null, null])
  expect(() => takeSeat(standIn, openRoom(standIn, omid, 'monch2'), leila)).toThrow('room_full')
})

test('a player whose response was lost gets the same match again, and another one after it ended', () => {
  const { world } = server.standIn
  // Signing in last, because a match that starts at this very moment would count as found.
  const [omid, leila] = [world.addUser({ name: 'Omid' }), world.addUser({ name: 'Leila' })]
  const searchFootball = (user: User) => searchMatch(server.standIn, user, 'football')
  expect(searchFootball(omid)).toBeNull()
  const found = searchFootball(leila)
  expect([searchFootball(leila), searchFootball(omid), searchFootball(omid)]).toEqual([found, found, found])
  playAction(server.standIn, omid, found!, 'leave', {})
  expect(searchFootball(leila)).toBeNull()
})
