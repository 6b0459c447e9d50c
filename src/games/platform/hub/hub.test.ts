import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { serverNow } from '#/core/clock/serverClock'
import { setLocale } from '#/core/i18n/locale'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { storeTokens } from '#/core/session/tokens'
import { useFootballStore } from '#/games/football/footballStore'
import { buyLudoItem } from '#/games/ludo/stall/ludoStall'
import { newQuizMatch, type QuizMatch, quizMatchFromServer } from '#/games/quiz/rules/quizMatch'
import { useQuizStore } from '#/games/quiz/store/quizStore'
import { MINUTE } from '#/lib/time'
import { refreshThreads } from '#/messages/store/list/sync'
import { useBlocksStore } from '#/people/blocksStore'
import { type ApiUser, EMPTY_PERSON, toPeople } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { useWalletStore } from '#/rewards/walletStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { setUserActivity, useSheetQueue, whenFree } from '#/ui/navigation/interruptions/whenFree'
import { gameSettings, openMatch as openGameOn, performAction } from '../../../../dev/server/matches/matches'
import { openRoom, takeSeat } from '../../../../dev/server/matches/rooms'
import { chatBetween, sendMessage } from '../../../../dev/server/routes/chats'
import { createInvite, invitesTo } from '../../../../dev/server/routes/invites'
import { ownedOf } from '../../../../dev/server/routes/market'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { blocksOf } from '../../../../dev/server/town/bonds'
import { userCard } from '../../../../dev/server/town/card'
import type { User } from '../../../../dev/server/world'
import { useWaitedMatches } from '../lobby/waitedMatches'
import { fetchMatch } from '../match/matchCalls'
import { stashMatch } from '../match/stashedMatch'
import { acceptGameInvite, declineGameInvite, sendGameInvite } from '../rooms/inviteCalls'
import { canInviteAgain, useGameInvitesSent } from '../rooms/invitesSentStore'
import { createRoom, fetchRoom, findRoomByCode, joinRoom, leaveRoom } from '../rooms/roomCalls'
import { acceptInvite, declineInvite, joinTable, openMatch, openRoomCode, playMatch, showInvite } from './hubRoutes'
import { useHubSheet } from './hubSheet'
import { gamesState, useGamesHub } from './hubStore'
import { useQuizShown } from './quizShown'
import { hasMovedElsewhere, isInviteOver, refreshGameHistory, refreshGamesHub, refreshRooms } from './refreshHub'
import { absorbRoom, openTablesOfMine, type RoomWire } from './rooms'

// Without a socket, all data comes from the API.
vi.stubGlobal('WebSocket', { OPEN: 1 })
const server = standInForTests()
let me: User
let reza: User
beforeEach(async () => {
  // Everybody sees the public tables of earlier tests.
  server.standIn.world.dataOf('rooms', () => new Map()).clear()
  me = await server.signIn()
  reza = server.standIn.world.addUser({ name: 'Reza', seenAt: Date.now() })
  useGamesHub.setState(useGamesHub.getInitialState(), true)
  server.standIn.calls.length = 0
})

const countCalls = (path: string) => server.standIn.calls.filter((call) => call.path === path).length

/** Opens a table of Reza's, public by default. */
const openFriendTable = (game = 'monch2', isPrivate = false) => openRoom(server.standIn, reza, game, { isPrivate })
const room = (change: Partial<RoomWire>): RoomWire => ({
  id: 1,
  game: 'monch2',
  code: '123456',
  host_id: 7,
  state: 'open',
  private: false,
  match_id: null,
  expires_at: Date.now() + 60_000,
  players: [],
  live: null,
  ...change,
})

test('the app finds out that the user has moved on another phone', async () => {
  const match = openGameOn(server.standIn, 'chess', [me, reza])
  const white = match.seats.find(({ seat }) => seat === 0)!.user
  if (white === reza.id) performAction(server.standIn, reza, match.id, 'play', { uci: 'e2e4', version: 0 })
  expect(await hasMovedElsewhere(String(match.id))).toBe(false)
  performAction(server.standIn, me, match.id, 'play', { uci: white === me.id ? 'e2e4' : 'e7e5', version: match.version })
  expect(await hasMovedElsewhere(String(match.id))).toBe(true)
})

test('the app finds out that an invitation has ended because the two have met in another way', async () => {
  const invitation = createInvite(server.standIn, reza, me, 'chess')
  expect(await isInviteOver(String(invitation.id))).toBe(false)
  invitation.at -= MINUTE
  openGameOn(server.standIn, 'chess', [me, reza]).startedAt -= MINUTE / 2
  expect(await isInviteOver(String(invitation.id))).toBe(true)
})

test('a friend can accept a daily game while the user is offline, and it stays a daily game', async () => {
  const settings = gameSettings(server.standIn.world, reza, 'chess')
  settings.tc = 'daily'
  const { id } = createInvite(server.standIn, reza, me, 'chess')
  Object.assign(reza, { seenAt: 0 })
  settings.tc = 'blitz'
  expect(await acceptGameInvite(id)).toMatchObject({ ok: true, match: { board: { tc: 'daily' } } })
})

test('simultaneous refreshes share one request, and a failed one keeps the old data', async () => {
  openFriendTable()
  expect(await Promise.all([refreshGamesHub(), refreshGamesHub()])).toEqual([true, true])
  expect(countCalls('/games/me')).toBe(1)
  expect(gamesState()).toMatchObject({ online: true, failed: false, rooms: [{ game: 'monch2', players: [{ id: reza.id }], mine: false }] })

  server.standIn.trouble({ on: 'GET /games/active', status: 500 })
  expect(await refreshGamesHub()).toBe(false)
  expect(gamesState()).toMatchObject({ failed: true, rooms: [{ game: 'monch2' }] })
  expect(await refreshGamesHub()).toBe(true)
  expect(countCalls('/games/me')).toBe(3)

  await storeTokens()
  expect(await refreshGamesHub()).toBe(false)
  expect(countCalls('/games/me')).toBe(3)
  expect(gamesState().failed).toBe(false)
})

test('the football kit changes only if the server returns owned items', async () => {
  useFootballStore.getState().setOwned({ ball: ['moon'] })
  await refreshGamesHub()
  expect(useFootballStore.getState().owned.ball).toEqual(['moon'])
  server.standIn.world.dataOf<string[]>(`cosmetics.${me.id}.club`, () => []).push('comet')
  await refreshGamesHub()
  expect(useFootballStore.getState().owned).toEqual({ club: ['comet'], stadium: [], ball: [], disc: [], crowd: [] })
})

test('an item bought while the list of owned items is loading isn’t lost', async () => {
  ownedOf(server.standIn.world, me, 'dice').push('amber')
  useWalletStore.setState({ coins: 1240 })
  const letGo = server.standIn.hold('GET /games/me')
  const read = refreshGamesHub()
  await letGo.reached
  const die = { id: 'obsidian', name: '', price: 450, currency: 'coin', owned: false, equipped: false } as const
  expect(await buyLudoItem('dice', die)).toEqual({ ok: true })
  letGo()
  await read
  expect(useWalletStore.getState().dice).toEqual(['ivory', 'amber', 'obsidian'])
})

test('a seat that the user takes while the hub is still loading isn’t lost', async () => {
  const { id } = openFriendTable('monch')
  const letGo = server.standIn.hold('GET /games/active')
  const read = refreshGamesHub()
  await vi.waitFor(() => expect([gamesState().me !== null, id in gamesState().roomsWire]).toEqual([true, true]))
  await joinRoom(id)
  letGo()
  await read
  expect(openTablesOfMine()).toMatchObject([{ id }])
})

test('neither a seat nor an accepted invitation is undone by lists that were requested before', async () => {
  const { id } = openFriendTable('monch')
  const invite = createInvite(server.standIn, reza, me, 'chess')
  await refreshGamesHub()
  const holds = ['GET /games/rooms', 'GET /games/invites'].map((call) => server.standIn.hold(call))
  const read = refreshGamesHub()
  await Promise.all(holds.map(({ reached }) => reached))
  await joinRoom(id)
  await acceptGameInvite(invite.id)
  for (const letGo of holds) letGo()
  await read
  expect([openTablesOfMine(), gamesState().invites]).toMatchObject([[{ id }], []])
})

test('a table that the user has left isn’t theirs again when an earlier request for it gets its response', async () => {
  const { id } = openFriendTable('monch')
  await joinRoom(id)
  const letGo = server.standIn.hold('GET /games/rooms/:id')
  const read = fetchRoom(id)
  await letGo.reached
  await leaveRoom(id)
  letGo()
  await read
  expect(openTablesOfMine()).toEqual([])
})

test('blocking a user removes their table and invitation at once, and no later list brings them back', async () => {
  const { id } = openFriendTable()
  createInvite(server.standIn, reza, me, 'quiz')
  await refreshGamesHub()
  const running = { id: '5', opponent: toPersonCached(gamesState().invites[0]!.from)!, game: 'chess', expiresAt: Date.now() }
  gamesState().set({ active: [running] })
  const theirs = () => {
    const { rooms, roomsWire, invites } = gamesState()
    return [rooms?.some((room) => room.id === String(id)), id in roomsWire, invites.length]
  }
  expect(theirs()).toEqual([true, true, 1])
  useBlocksStore.getState().block(reza.id)
  expect([...theirs(), gamesState().active]).toEqual([false, false, 0, [running]])
  absorbRoom(room({ id, host_id: reza.id, players: [{ user: { id: reza.id } as ApiUser }] }))
  expect(theirs()).toEqual([false, false, 0])
})

test('a muted user disappears from the players nearby, and no later list brings them back', () => {
  const nearby = toPeople([{ id: me.id }, { id: reza.id }])
  gamesState().set({ nearby })
  useBlocksStore.getState().mute(reza.id)
  expect(gamesState().nearby).toEqual([nearby[0]])
  gamesState().set({ nearby })
  expect(gamesState().nearby).toEqual([nearby[0]])
})

test('a table that isn’t listed is still known', async () => {
  const sits = [{ user: { id: me.id } }]
  const cases: [Partial<RoomWire>, boolean][] = [
    [{}, true],
    [{ expires_at: Date.now() - 1 }, false],
    [{ private: true }, false],
    [{ state: 'closed' }, false],
    [{ state: 'started', match_id: 5 }, true],
    [{ state: 'started', match_id: 5, game: 'quiz' }, false],
    [{ state: 'started', match_id: 5, players: sits }, false],
  ]
  for (const [change, shown] of cases) {
    absorbRoom(room(change))
    expect([change, gamesState().rooms?.length]).toEqual([change, shown ? 1 : 0])
    expect(gamesState().roomsWire[1]).toMatchObject(change)
  }
})

test('the user’s private table stays in the list after every kind of refresh', async () => {
  const { room: ownRoom } = await createRoom('monch2', null, true)
  const isShown = () => gamesState().rooms?.some(({ id, mine }) => id === String(ownRoom!.id) && mine)
  const after = [isShown()]
  for (const read of [refreshRooms, () => fetchRoom(ownRoom!.id)]) {
    await read()
    after.push(isShown())
  }
  // Some servers don't list private tables.
  server.standIn.trouble({ on: 'GET /games/rooms', status: 200, body: { data: [] } })
  await refreshRooms()
  expect([...after, isShown()]).toEqual([true, true, true, true])
})

test('a refused table can be requested again, and one without a response is requested only once', async () => {
  server.standIn.trouble({ on: 'POST /games/rooms', status: 409, body: { error: 'not_yet' } })
  await createRoom('monch')
  server.standIn.trouble({ on: 'POST /games/rooms', drop: 'after', times: 3 })
  await createRoom('monch')
  await createRoom('monch')
  const keys = server.standIn.calls.filter(({ path }) => path === '/games/rooms').map(({ headers }) => headers['idempotency-key'])
  expect([keys.length, new Set(keys).size, new Set(keys.slice(1)).size]).toEqual([5, 2, 1])
})

test('the server’s list doesn’t remove private tables until they close', async () => {
  const { room: ownRoom } = await createRoom('monch2', null, true)
  absorbRoom(room({ id: 1, private: true, state: 'closed' }))
  useGamesHub.getState().set({ roomsWire: { ...gamesState().roomsWire, 2: room({ id: 2, private: true }) } })
  await refreshRooms()
  expect(Object.values(gamesState().roomsWire).filter((table) => table.private)).toMatchObject([
    { id: 2 },
    { id: ownRoom!.id, state: 'open' },
  ])
})

test('the user’s own table stays even if the server’s list is cut', async () => {
  const { room: ownRoom } = await createRoom('monch')
  server.standIn.trouble({ on: 'GET /games/rooms', status: 200, body: { data: [] } })
  await refreshRooms()
  expect([openTablesOfMine(), gamesState().rooms]).toMatchObject([[{ id: ownRoom!.id }], [{ id: String(ownRoom!.id), mine: true }]])
})

test('a table that the server no longer knows is closed', async () => {
  const { room: ownRoom } = await createRoom('monch')
  server.standIn.trouble({ on: 'GET /games/rooms/:id', status: 404, body: { error: 'not_found' } })
  await fetchRoom(ownRoom!.id)
  expect([openTablesOfMine(), gamesState().rooms]).toEqual([[], []])
})

test('a match that the others have left is still listed', async () => {
  server.standIn.trouble({
    on: 'GET /games/active',
    status: 200,
    body: { data: [5, 6].map((id) => ({ id, game: id === 5 ? 'monch' : 'quiz', opponent: null })) },
  })
  await refreshGamesHub()
  expect(gamesState().active).toMatchObject([{ id: '5', opponent: { name: 'کامپیوتر' } }])
  onTestFinished(() => setLocale('fa'))
  setLocale('en')
  expect(gamesState().active).toMatchObject([{ id: '5', opponent: { name: 'Computer' } }])
})

test('nothing opens by itself while the user is joining a table, because it would cover the table', async () => {
  const letGo = server.standIn.hold('POST /games/rooms/:id/join')
  const showBadge = vi.fn()
  const joined = joinTable({ id: String(openFriendTable('monch').id), game: 'monch', mine: false }, () => setUserActivity('read'))
  onTestFinished(() => setUserActivity('browse'))
  onTestFinished(whenFree('badgeSheet', showBadge))
  letGo()
  await joined
  expect(useSheetQueue.getState().activity).toBe('read')
  expect(showBadge).not.toHaveBeenCalled()
})

test('a failed attempt to join a table returns the reason', async () => {
  const full = openFriendTable()
  const other = server.standIn.world.addUser()
  takeSeat(server.standIn, full, other)
  expect(await joinRoom(full.id)).toEqual({ ok: false, why: 'full' })
  const closed = openFriendTable()
  closed.expiresAt = 0
  expect(await joinRoom(closed.id)).toEqual({ ok: false, why: 'closed' })
  expect(countCalls('/games/me')).toBe(0)
  server.standIn.trouble({ on: 'POST /games/rooms/:id/join', drop: 'before', times: 3 })
  expect(await joinRoom(openFriendTable().id)).toEqual({ ok: false, why: 'offline' })
  await refreshGamesHub()
  expect(countCalls('/games/me')).toBe(1)
})

test.each([
  ['/game', 1],
  ['/chess', 0],
  ['/messages', 0],
])('joining a table leads there, unless the user has left in the meantime: %s', async (pathname, times) => {
  const { id, players } = openFriendTable('monch')
  const go = vi.fn()
  const letGo = server.standIn.hold('POST /games/rooms/:id/join')
  const joined = joinTable({ id: String(id), game: 'monch', mine: false }, go)
  await vi.waitFor(() => expect(players).toContain(me.id))
  vi.stubGlobal('location', { pathname })
  await letGo()
  await joined
  vi.stubGlobal('location', undefined)
  expect(go).toHaveBeenCalledTimes(times)
})

test('a table’s code returns what the user can do there', async () => {
  const friends = openFriendTable('monch2', true)
  expect(await findRoomByCode(friends.code)).toMatchObject({ room: { id: friends.id, private: true }, can: 'sit' })
  await joinRoom(friends.id)
  expect(await findRoomByCode(friends.code)).toMatchObject({ can: 'seated' })
  expect(await findRoomByCode('000000')).toEqual({ ok: false, why: 'refused' })
  await leaveRoom(friends.id)
})

test('a link to a table with a running match opens the match for watching, if the game allows it', async () => {
  const follow = async (game: string) => {
    const room = openRoom(server.standIn, reza, game)
    takeSeat(server.standIn, room, server.standIn.world.addUser())
    useHubSheet.setState(useHubSheet.getInitialState(), true)
    const go = vi.fn()
    await openRoomCode(room.code, go)
    return [go.mock.calls.flat(), useHubSheet.getState().sheet]
  }
  expect(await follow('chess')).toEqual([[expect.stringMatching(/^\/chess\?match=\d+&watch=1$/)], null])
  expect(await follow('quiz')).toEqual([[], { kind: 'trouble', text: 'game.room.full' }])
})

test.each([
  ['a user who has blocked its host is told so', true, 'game.room.hasBlocked'],
  ['a user whom its host has blocked is told that it’s full', false, 'game.room.full'],
])('of a free table, %s', async (_, isOwnBlock, text) => {
  useHubSheet.setState(useHubSheet.getInitialState(), true)
  const { code } = openFriendTable('monch2', true)
  const [from, to] = isOwnBlock ? [me, reza] : [reza, me]
  blocksOf(server.standIn.world, from).block.add(to.id)
  if (isOwnBlock) useBlocksStore.getState().block(to.id)
  await openRoomCode(code, vi.fn())
  expect(useHubSheet.getState().sheet).toEqual({ kind: 'trouble', text })
})

test('ids from links can’t change the path of a request', async () => {
  for (const id of ['../me/settings', '5/leave', '5?x=1', '', '-3', '1e3']) {
    expect(await fetchRoom(id)).toMatchObject({ ok: false })
    expect(await joinRoom(id)).toMatchObject({ ok: false })
    await expect(fetchMatch(id)).rejects.toThrow()
  }
  await findRoomByCode('../../me')
  const paths = server.standIn.calls
    .map(({ path }) => path)
    .filter((path) => !['/games/me', '/games/active', '/games/rooms', '/games/invites'].includes(path))
  expect(paths).toEqual(['/games/rooms/code/..%2F..%2Fme'])
})

test('an invitation can be accepted only once', async () => {
  const { world, realtime } = server.standIn
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const [first, second] = [createInvite({ world, realtime }, reza, me, 'monch2'), createInvite({ world, realtime }, reza, me, 'chess')]
  await refreshGamesHub()
  expect(gamesState().invites).toMatchObject([{ id: first.id, from: { name: 'Reza' } }, { game: 'chess' }])
  await declineGameInvite(second.id)
  expect(await acceptGameInvite(first.id)).toMatchObject({ ok: true, match: { game: 'monch2' }, room: { private: true } })
  expect(gamesState().invites).toEqual([])
  expect(await acceptGameInvite(first.id)).toEqual({ ok: false, why: 'closed' })

  reza.seenAt = 0
  const third = createInvite({ world, realtime }, reza, me, 'monch2')
  expect(await acceptGameInvite(third.id)).toEqual({ ok: false, why: 'opponent_offline' })
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', drop: 'before', times: 3 })
  expect(await acceptGameInvite(third.id)).toEqual({ ok: false, why: 'offline' })
})

test('a friend who comes late can join the others while the sender is offline, but brings nobody offline to them', async () => {
  const { acceptInvite: accepted } = await import('../../../../dev/server/routes/invites')
  const omid = server.standIn.world.addUser()
  const [first, second] = [omid, me].map((friend) => createInvite(server.standIn, reza, friend, 'monch'))
  const { match } = accepted(server.standIn, first!)
  reza.seenAt = 0
  expect(await acceptGameInvite(second!.id)).toMatchObject({ ok: true, match: { id: match.id } })
  const third = createInvite(server.standIn, server.standIn.world.addUser({ seenAt: 0 }), me, 'monch')
  expect(await acceptGameInvite(third.id)).toEqual({ ok: false, why: 'opponent_offline' })
})

test('a user isn’t seated among strangers at the public table of a friend who is offline', async () => {
  const { standIn } = server
  takeSeat(standIn, openRoom(standIn, standIn.world.addUser(), 'monch'), reza)
  reza.seenAt = 0
  const { id } = createInvite(standIn, reza, me, 'monch')
  expect(await acceptGameInvite(id)).toEqual({ ok: false, why: 'opponent_offline' })
})

test('the app knows the table of an accepted invitation while it waits for more players', async () => {
  const { id } = createInvite(server.standIn, reza, me, 'monch')
  const waiting = room({ id: 7, game: 'monch', private: true, players: [{ user: { id: me.id } as ApiUser }] })
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 200, body: { match: null, room: waiting } })
  expect(await acceptGameInvite(id)).toMatchObject({ ok: true, match: null })
  expect(openTablesOfMine()).toMatchObject([{ id: 7 }])
})

test('two users who accept each other’s invitations at the same time play one match', async () => {
  const { acceptInvite: accepted, createInvite } = await import('../../../../dev/server/routes/invites')
  const [mine, theirs] = [createInvite(server.standIn, me, reza, 'chess'), createInvite(server.standIn, reza, me, 'chess')]
  const { match } = accepted(server.standIn, mine)
  expect(await acceptGameInvite(theirs.id)).toMatchObject({ ok: true, match: { id: match.id } })
})

test('an answer given in Play also appears in the conversation, unless it failed', async () => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const { world } = server.standIn
  const chat = chatBetween(world, reza, me)
  const inviteAsFriend = (game: string) => {
    const { id } = createInvite(server.standIn, reza, me, game)
    sendMessage(server.standIn, chat, reza, { kind: 'game', payload: { game, state: 'invite', invite_id: id } })
    return { id, game, from: userCard(world, reza, me) }
  }
  const answers = () =>
    chat.messages.flatMap(({ sender_id, payload }) => (sender_id === me.id ? [(payload as { state: string }).state] : []))
  const older = inviteAsFriend('monch2')
  const first = inviteAsFriend('chess')
  await refreshThreads()
  await declineInvite(older)
  await declineInvite(first)
  await vi.waitFor(() => expect(answers()).toEqual(['declined', 'declined']))

  const second = inviteAsFriend('football')
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 409, body: { error: 'opponent_offline' } })
  await acceptInvite(second, vi.fn())
  expect(answers()).toEqual(['declined', 'declined'])
  await acceptInvite(second, vi.fn())
  await vi.waitFor(() => expect(answers()).toEqual(['declined', 'declined', 'accepted']))
})

test('an invitation declined without a connection doesn’t appear again', async () => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const { id } = createInvite(server.standIn, reza, me, 'chess')
  await refreshGamesHub()
  server.standIn.trouble({ on: 'POST /games/invites/:id/decline', status: 503, times: 99 })
  await declineGameInvite(id)
  expect(gamesState().invites).toEqual([])
  await refreshGamesHub()
  expect(gamesState().invites).toEqual([])
  server.standIn.endTroubles()
  await sendQueuedWrites()
  expect(invitesTo(server.standIn.world, me)).toEqual([])
})

test('an invitation declined while the list is loading doesn’t return with it', async () => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const { id } = createInvite(server.standIn, reza, me, 'chess')
  const letGo = server.standIn.hold('GET /games/invites')
  const read = refreshGamesHub()
  await letGo.reached
  await declineGameInvite(id)
  server.standIn.trouble({ on: 'GET /games/invites', status: 503, times: 9 })
  letGo()
  await read
  expect(gamesState().invites).toEqual([])
})

test('an invitation declined without a connection can still be accepted', async () => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const { id } = createInvite(server.standIn, reza, me, 'chess')
  server.standIn.trouble({ on: 'POST /games/invites/:id/decline', status: 503 })
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', delayMs: 200 })
  await declineGameInvite(id)
  const [accepted] = await Promise.all([acceptGameInvite(id), sendQueuedWrites()])
  expect(accepted).toMatchObject({ ok: true, match: { game: 'chess' } })
})

test('a message appears if a match is over or doesn’t exist', async () => {
  const match = { id: 7, game: 'chess', state: 'done', players: [] }
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 200, body: { match } })
  await acceptInvite({ id: 1, game: 'chess' }, vi.fn())
  expect(useHubSheet.getState().sheet).toEqual({ kind: 'trouble', text: 'game.match.over' })

  const go = vi.fn()
  await openMatch(987_654, go)
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'match' }))
  expect(go).not.toHaveBeenCalled()
})

test('a user who has moved on learns from a notice that an invitation failed, not from a sheet', async () => {
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 409, body: { error: 'closed' } })
  useHubSheet.setState(useHubSheet.getInitialState(), true)
  const answer = acceptInvite({ id: 1, game: 'chess' }, vi.fn())
  // Another tap.
  await Promise.resolve()
  guardNavigation()
  await answer
  await vi.waitFor(() => expect(currentAlert()?.id).toBe('hub'))
  expect(useHubSheet.getState().sheet).toBeNull()
})

test('a notification leads to its invitation, or says that it is no longer open', async () => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const { id } = createInvite(server.standIn, reza, me, 'chess')
  await showInvite(String(id))
  expect(useHubSheet.getState()).toMatchObject({ line: `invite-${id}` })
  await declineGameInvite(id)
  await showInvite(String(id))
  expect(useHubSheet.getState().sheet).toEqual({ kind: 'trouble', text: 'game.invite.closed' })
})

test.each([
  ['ludo', 'monch', 'chess'],
  ['chess', 'chess', 'monch2'],
])('a link shared by another user leads to their invitation to that game: %s', async (named, game, other) => {
  const { createInvite } = await import('../../../../dev/server/routes/invites')
  const shown = async () => {
    useHubSheet.setState(useHubSheet.getInitialState(), true)
    await showInvite(String(reza.id), named)
    return useHubSheet.getState()
  }
  createInvite(server.standIn, server.standIn.world.addUser(), me, game)
  createInvite(server.standIn, reza, me, other)
  expect(await shown()).toMatchObject({ line: null, sheet: { kind: 'trouble', text: 'game.invite.none' } })
  const { id } = createInvite(server.standIn, reza, me, game)
  expect(await shown()).toMatchObject({ line: `invite-${id}`, sheet: null })
})

test('the table of an accepted invitation is known even if the user has left in the meantime', async () => {
  onTestFinished(() => void vi.stubGlobal('location', undefined))
  const seated = room({ id: 77, game: 'monch', private: true, players: [{ user: { id: me.id } }] })
  server.standIn.trouble({ on: 'POST /games/invites/:id/accept', status: 200, body: { room: seated } })
  vi.stubGlobal('location', { pathname: '/messages' })
  const go = vi.fn()
  await acceptInvite({ id: 1, game: 'monch' }, go)
  expect(go).not.toHaveBeenCalled()
  expect(openTablesOfMine()).toMatchObject([{ id: 77 }])
})

test.each([
  [
    'a table’s code',
    'GET /games/rooms/code/:code',
    () => openRoomCode(openFriendTable('monch2', true).code, vi.fn()),
    { sheet: { kind: 'table' } },
  ],
  [
    'an invitation',
    'GET /games/invites',
    async () => {
      const { createInvite } = await import('../../../../dev/server/routes/invites')
      await showInvite(String(createInvite(server.standIn, reza, me, 'chess').id))
    },
    { line: expect.stringMatching(/^invite-/) },
  ],
])('%s shows nothing if the user leaves before the response arrives', async (_, on, follow, shown) => {
  onTestFinished(() => void vi.stubGlobal('location', undefined))
  const nothing = useHubSheet.getInitialState()
  for (const [pathname, then] of [
    ['/messages', nothing],
    ['/game', shown],
  ] as const) {
    useHubSheet.setState(nothing, true)
    vi.stubGlobal('location', { pathname: '/game' })
    const letGo = server.standIn.hold(on)
    const followed = follow()
    await letGo.reached
    vi.stubGlobal('location', { pathname })
    letGo()
    await followed
    expect(useHubSheet.getState()).toMatchObject(then)
  }
})

test('only an invitation that was sent delays the next one', async () => {
  const { send } = useGameInvitesSent.getState()
  const mayInvite = (now?: number) => canInviteAgain(useGameInvitesSent.getState().sent, reza.id, now)
  server.standIn.trouble({ on: 'POST /games/invites', drop: 'before', times: 3 })
  expect(await send(reza.id, 'monch2')).toEqual({ ok: false, why: 'offline' })
  expect(mayInvite()).toBe(true)
  expect(await send(reza.id, 'monch2')).toMatchObject({ ok: true, invite: { game: 'monch2' } })
  expect([mayInvite(), mayInvite(serverNow() + 59 * 60_000), mayInvite(serverNow() + 60 * 60_000)]).toEqual([false, false, true])

  // The user's other phone doesn't know about the invitation.
  useGameInvitesSent.setState({ sent: {} })
  expect(await sendGameInvite(reza.id, 'quiz')).toMatchObject({ ok: false, why: 'cooldown', retryAfter: expect.any(Number) })
  await send(reza.id, 'quiz')
  expect(mayInvite()).toBe(false)
})

test('a finished match appears in the history', async () => {
  const outcome = await joinRoom(openFriendTable().id)
  const { leaveLudoMatch } = await import('#/games/ludo/online/ludoCalls')
  const match = await leaveLudoMatch(outcome.ok ? outcome.match!.id : 0)
  expect(match).toMatchObject({ state: 'done', me: { state: 'forfeit' }, result: { void: false } })
  await refreshGameHistory()
  expect(gamesState().history).toMatchObject([{ id: `s${match.id}`, outcome: 'lose', opponent: 'Reza', coins: 0 }])
})

test('the balance includes the reward of a match that ended without this phone', async () => {
  const match = openGameOn(server.standIn, 'chess', [me, reza])
  match.hasBegun = true
  performAction(server.standIn, reza, match.id, 'leave', {})
  await refreshGameHistory()
  expect(gamesState().history).toMatchObject([{ outcome: 'win', coins: 30 }])
  await expect.poll(() => useWalletStore.getState().coins).toBe(holdingsOf(me).coins)
})

test('a person keeps the same object until their data changes', () => {
  const person = toPersonCached({ id: 5, name: 'Sara' })
  expect(toPersonCached({ id: 5, name: 'Sara' })).toBe(person)
  expect(toPersonCached({ id: 5, name: 'Sara', online: true })).toMatchObject({ online: true })
  expect(toPersonCached(null)).toBeNull()
})

test('a match that was just read, such as that of an accepted invitation, opens without another request', async () => {
  const { id } = openGameOn(server.standIn, 'quiz', [me, reza])
  stashMatch(await fetchMatch(id))
  const go = vi.fn()
  await openMatch(String(id), go)
  expect([go.mock.calls, countCalls(`/games/matches/${id}`)]).toEqual([[[`/game?match=${id}`]], 1])
})

test('a running match opens without waiting for the server', () => {
  const go = vi.fn()
  void playMatch({ id: '7', game: 'chess', opponent: EMPTY_PERSON }, go)
  expect(go).toHaveBeenCalledExactlyOnceWith('/chess?match=7')
})

test('if the user leaves before a match has loaded, they are asked instead of taken there', async () => {
  const found = openGameOn(server.standIn, 'monch2', [me, reza])
  const go = vi.fn()
  const letGo = server.standIn.hold('GET /games/matches/:id')
  vi.stubGlobal('location', { pathname: '/game' })
  const opened = openMatch(found.id, go)
  await letGo.reached
  vi.stubGlobal('location', { pathname: '/messages' })
  await letGo()
  await opened
  expect(go).not.toHaveBeenCalled()
  expect(useWaitedMatches.getState().asked).toMatchObject({ id: found.id })
  await openMatch(found.id, go)
  expect(go).toHaveBeenCalledExactlyOnceWith(`/ludo?match=${found.id}`)
  vi.stubGlobal('location', undefined)
})

test.each([
  ['the user is still waiting for it', (match: QuizMatch | null) => ({ phase: 'result' as const, match })],
  ['the next opponent is being searched for', () => ({ phase: 'lobby' as const, match: null })],
  ['the user plays the computer', () => ({ phase: 'playing' as const, match: newQuizMatch(EMPTY_PERSON) })],
])('the result of a quiz opens while %s', async (_, before) => {
  onTestFinished(() => void vi.stubGlobal('location', undefined))
  vi.stubGlobal('location', { pathname: '/game' })
  const { id } = openGameOn(server.standIn, 'quiz', [me, reza])
  useQuizStore.setState(before(quizMatchFromServer(await fetchMatch(id))))
  useQuizShown.setState({ shown: true })
  performAction(server.standIn, reza, id, 'quit', {})
  await openMatch(id, vi.fn())
  expect(useQuizStore.getState()).toMatchObject({ phase: 'result', match: { id, result: expect.anything() } })
})

test('of two links to tables, the later one wins, even if the first response arrives last', async () => {
  const [first, second] = [openFriendTable('monch2', true), openFriendTable('chess', true)]
  const shown = () => useHubSheet.getState().sheet
  const letGo = server.standIn.hold('GET /games/rooms/code/:code')
  const late = openRoomCode(first.code, vi.fn())
  await letGo.reached
  await openRoomCode(second.code, vi.fn())
  expect(shown()).toMatchObject({ kind: 'table', room: { id: second.id } })
  await letGo()
  await late
  expect(shown()).toMatchObject({ kind: 'table', room: { id: second.id } })
})
