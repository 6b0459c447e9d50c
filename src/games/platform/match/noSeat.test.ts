import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { mySeatIn } from '#/games/chess/online/chessMatchState'
import { followChessMatch } from '#/games/chess/online/followChessMatch'
import { followFootball } from '#/games/football/match/followFootball'
import { mySideIn } from '#/games/football/match/footballView'
import { followLudo } from '#/games/ludo/online/followLudo'
import { OWN_SEAT } from '#/games/ludo/rules/ludoSeats'
import { newLudoGame } from '#/games/ludo/rules/ludoState'
import { openLudoTable } from '#/games/ludo/table/ludoTable'
import { joinNardMatch } from '#/games/nard/online/nardOnline'
import { OnlineYahtzeeTable } from '#/games/yahtzee/online/OnlineYahtzeeTable'
import { NO_HOLDS } from '#/games/yahtzee/rules/yahtzeeSeat'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { openMatch } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { createEventWire, followMatch } from './followMatch'
import { fetchMatch } from './matchCalls'

vi.stubGlobal('WebSocket', { OPEN: 1 })
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()
let me: User
beforeEach(async () => {
  me = await server.signIn()
})
const endings: (() => void)[] = []
afterEach(() => {
  vi.useRealTimers()
  for (const end of endings.splice(0)) end()
})

interface Shown {
  /** Whether the user is treated as a spectator; null until the match has loaded. */
  watches: () => boolean | null
  /** The first action of a player. */
  play: () => unknown
}

/** Every game that can be watched. */
const GAMES: Record<string, (id: number, watch: boolean) => Promise<Shown> | Shown> = {
  monch2(id, watch) {
    const table = openLudoTable({ game: newLudoGame([OWN_SEAT], 0), me: OWN_SEAT, watching: false })
    let isThere = false
    const match = followLudo(id, table, watch, { onMatch: () => (isThere = true), onResult: () => {}, onLeave: () => {} })
    endings.push(match.leaveSeat, table.close)
    return { watches: () => (isThere ? table.store.getState().watching : null), play: match.roll }
  },
  chess(id, watch) {
    const match = followChessMatch(id, watch)
    endings.push(match.startFollowing(() => {}))
    const state = match.store.getState
    return { watches: () => (state().view ? mySeatIn(state()) === null : null), play: () => match.playOwnMove('e2e4') }
  },
  football(id, watch) {
    const nothing = () => {}
    const match = followFootball(id, () => new Proxy({}, { get: () => nothing }) as never, null, watch)
    endings.push(match.startFollowing())
    const state = match.store.getState
    return {
      watches: () => (state().view.players.length ? mySideIn(state()) === null : null),
      play: () => match.shootDisc(3, 20_000, 0),
    }
  },
  async yahtzee(id, watch) {
    const table = new OnlineYahtzeeTable(await fetchMatch(id), watch)
    endings.push(() => table.dispose())
    return { watches: () => table.get().watching, play: () => table.roll(NO_HOLDS) }
  },
  nard(id, watch) {
    const { table, act, startFollowing } = joinNardMatch(id, watch)
    endings.push(startFollowing())
    return { watches: () => (table.getState().ready ? table.getState().watching : null), play: act.roll }
  },
}

/** A user who opens a player's link to other people's match, and one who watches their own match. */
const LOOKERS = Object.keys(GAMES).flatMap((game) => [
  { game, who: 'who has no seat', watch: false },
  { game, who: 'who looks on at their own match', watch: true },
])

test.each(LOOKERS)('$game: a user $who sees the match but can’t act', async ({ game, watch }) => {
  const { world, calls } = server.standIn
  const first = watch ? me : world.addUser({ name: 'Reza' })
  const match = openMatch(server.standIn, game, [first, world.addUser({ name: 'Mina' })])
  const shown = await GAMES[game]!(match.id, watch)
  await vi.waitFor(() => expect(shown.watches()).toBe(true))
  await shown.play()
  // An action would have arrived before this request.
  await fetchMatch(match.id)
  const deeds = calls.filter(({ method, path }) => method !== 'GET' && path.includes(`/matches/${match.id}/`) && !path.endsWith('/pulse'))
  expect(deeds).toEqual([])
})

test('a match that doesn’t exist is requested once, and the user is told', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const onUnavailable = vi.fn()
  const followed = followMatch(
    424_242,
    { showMatch: () => {}, onUpdate: () => {}, onUnavailable },
    { wire: createEventWire(), watch: false },
  )
  endings.push(followed.stop)
  await vi.waitFor(() => expect(onUnavailable).toHaveBeenCalledOnce())
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'match' }))
  await vi.advanceTimersByTimeAsync(10_000)
  const { id } = openMatch(server.standIn, 'chess', [])
  await fetchMatch(id)
  expect(server.standIn.calls.filter(({ path }) => path.endsWith('/424242'))).toHaveLength(1)
})

test('a match of nard ends with the user’s reward', async () => {
  const match = openMatch(server.standIn, 'nard', [me, server.standIn.world.addUser()])
  match.hasBegun = true
  const { table, act, startFollowing } = joinNardMatch(match.id, false)
  endings.push(startFollowing())
  await vi.waitFor(() => expect(table.getState().ready).toBe(true))
  expect(table.getState().prize).toBeNull()
  act.resign()
  await vi.waitFor(() => expect(table.getState().prize).toEqual({ coins: 0, xp: 40 }))
})

test('a match of nard that was called off is closed', async () => {
  const match = openMatch(server.standIn, 'nard', [me, server.standIn.world.addUser()])
  match.state = 'void'
  const { table, startFollowing } = joinNardMatch(match.id, false)
  endings.push(startFollowing())
  await vi.waitFor(() => expect(table.getState().gone).toBe(true))
})
