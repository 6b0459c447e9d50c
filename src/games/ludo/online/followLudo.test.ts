import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { type Match, openMatch, playAction, replaceBot } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { OWN_SEAT } from '../rules/ludoSeats'
import { newLudoGame } from '../rules/ludoState'
import { isMyTurn, type LudoTableHandle, openLudoTable } from '../table/ludoTable'
import { followLudo, type LudoMatch } from './followLudo'

// Without a socket, steps only arrive through the API.
vi.stubGlobal('WebSocket', { OPEN: 1 })
// A bare EventTarget is enough to send `visibilitychange`, and `hidden: false` makes it look like
// an app in the foreground.
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()

let me: User
let others: User[]
let match: Match
let table: LudoTableHandle
let followed: LudoMatch
/**
 * Shared by all tests, so `beforeEach` resets the mocks. Otherwise a call from an earlier test
 * would satisfy `toHaveBeenCalled`.
 */
const audience = { onMatch: vi.fn(), onResult: vi.fn(), onLeave: vi.fn() }
const now = () => table.store.getState()
const waitUntil = (check: () => void) => vi.waitFor(check)
const board = () => match.board as { turn: number; dice: number | null; progress: number[][] }

beforeEach(async () => {
  me = await server.signIn()
  others = ['Reza', 'Mina', 'Ali'].map((name) => server.standIn.world.addUser({ name }))
  match = openMatch(server.standIn, 'monch', [me, ...others])
  table = openLudoTable({ game: newLudoGame([OWN_SEAT], 0), me: OWN_SEAT, watching: false })
  for (const mock of Object.values(audience)) mock.mockReset()
})
/**
 * Not part of `beforeEach`, because some tests first change the match or the server's answers.
 * Each test has to call it, as `afterEach` uses `followed`.
 */
const startFollowing = () => {
  followed = followLudo(match.id, table, false, audience)
}
afterEach(() => {
  followed.leaveSeat()
  table.close()
})

test('when one of four players leaves, the others get a new state', async () => {
  startFollowing()
  // The table starts with one seat, so four seats mean that the server's board has arrived.
  await waitUntil(() => expect(now().game.seats).toHaveLength(4))
  const { jump } = now()
  playAction(server.standIn, others[1]!, match.id, 'leave', {})
  await waitUntil(() => expect(now().jump).toBeGreaterThan(jump))
  expect(now()).toMatchObject({ game: { dice: null, progress: board().progress } })
  expect([audience.onLeave, audience.onResult].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
})

test('nobody’s turn continues after the others have left', async () => {
  startFollowing()
  await waitUntil(() => expect(isMyTurn(now())).toBe(true))
  for (const other of others) playAction(server.standIn, other, match.id, 'leave', {})
  await waitUntil(() => expect(audience.onResult).toHaveBeenCalled())
  expect(isMyTurn(now())).toBe(false)
})

test('a step is only shown if it is that seat’s turn', async () => {
  startFollowing()
  await waitUntil(() => expect(now().game.seats).toHaveLength(4))
  const { jump, rolls } = now()
  const seat = match.seats.at(-1)!.seat
  // Only the version and the list of steps change, not `match.board`. The reloaded board therefore
  // still has no dice, and the unchanged `turn` counters show that no die was thrown.
  match.steps.push({ version: ++match.version, seat, action: 'roll', pawn: null, events: [{ t: 'roll', seat, value: 6 }] } as never)
  await waitUntil(() => expect(now().jump).toBeGreaterThan(jump))
  expect(now().rolls.map(({ turn }) => turn)).toEqual(rolls.map(({ turn }) => turn))
  expect(now().game.dice).toBeNull()
})

// The capture earns 3. In the first case the wallet already has the server's 103 and must not stay
// at 106; in the second it goes from 100 to 103.
test.each([
  ['before', 103],
  ['after', 100],
])('the server’s coins for a capture count once if they are read %s it is shown', async (_, coins) => {
  startFollowing()
  await waitUntil(() => expect(now().game.seats).toHaveLength(4))
  me.me.coins = 103
  useWalletStore.setState({ coins })
  table.showResult({ state: now().game, events: [{ t: 'capture', seat: now().me, victim: 1, pawn: 0, at: [0, 0] }] }, () => 3)
  // Waiting for `pay` first matters: in the first case the wallet holds 103 from the start, and
  // the last check would pass before the capture was handled.
  await waitUntil(() => expect(now().pay?.coins).toBe(3))
  await waitUntil(() => expect(useWalletStore.getState().coins).toBe(103))
})

test('the computer stops playing for the user when they return to the app', async () => {
  startFollowing()
  await waitUntil(() => expect(now().game.seats).toHaveLength(4))
  const { game, me } = now()
  // `turn` is a place in `seats`, hence `indexOf`. A deadline of 1 is long past, so the user's
  // time is up. Both are set again on each try.
  await waitUntil(() => {
    // News from the server may change both at any time.
    table.store.setState({ game: { ...game, turn: game.seats.indexOf(me) }, deadlineAt: 1 })
    expect(now().autoplay).toBe(true)
  })
  document.dispatchEvent(new Event('visibilitychange'))
  expect(now().autoplay).toBe(false)
})

test('a match without a board doesn’t open', async () => {
  // An empty board gives no seats, and `isLudoBoard` wants at least two.
  const data = { id: match.id, game: 'monch', version: 3, state: 'playing', players: [], board: {} }
  server.standIn.trouble({ on: 'GET /games/matches/:id', status: 200, body: { data }, times: 9 })
  startFollowing()
  await waitUntil(() => expect(audience.onLeave).toHaveBeenCalled())
  expect(audience.onMatch).not.toHaveBeenCalled()
})

test('the others see a friend who takes over a seat from the computer', async () => {
  match = openMatch(server.standIn, 'monch', [me, others[0]!])
  startFollowing()
  const shownUsers = () => audience.onMatch.mock.lastCall?.[0].players.map(({ user }: { user: User | null }) => user?.id)
  // Seats played by the computer have no user, so the two free ones read as undefined.
  await waitUntil(() => expect(shownUsers()).toEqual([me.id, others[0]!.id, undefined, undefined]))
  replaceBot(server.standIn, match, others[1]!)
  await waitUntil(() => expect(shownUsers()).toEqual([me.id, others[0]!.id, others[1]!.id, undefined]))
})
