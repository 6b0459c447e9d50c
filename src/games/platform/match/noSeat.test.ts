import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { followChessMatch } from '#/games/chess/online/followChessMatch'
import { followFootball } from '#/games/football/match/followFootball'
import { followLudo } from '#/games/ludo/followLudo'
import { OWN_SEAT } from '#/games/ludo/ludoSeats'
import { newLudoGame } from '#/games/ludo/ludoState'
import { openLudoTable } from '#/games/ludo/ludoTable'
import { joinNardMatch } from '#/games/nard/nardOnline'
import { OnlineYahtzeeTable } from '#/games/yahtzee/OnlineYahtzeeTable'
import { NO_HOLDS } from '#/games/yahtzee/yahtzeeSeat'
import { currentAlert } from '#/ui/kit/alertStore'
import { openMatch } from '../../../../dev/server/matches/matches'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { eventWire, followMatch } from './followMatch'
import { fetchMatch } from './matchCalls'

vi.stubGlobal('WebSocket', { OPEN: 1 })
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()
beforeEach(() => server.signIn())
const endings: (() => void)[] = []
afterEach(() => {
  vi.useRealTimers()
  for (const end of endings.splice(0)) end()
})

interface Shown {
  /** Once the match is there: whether the person is taken for somebody who looks on. */
  watches: () => boolean | null
  /** What a player would do first. */
  play: () => unknown
}

/** Each game that can be watched, opened as a player's own link would. */
const GAMES: Record<string, (id: number) => Promise<Shown> | Shown> = {
  monch2(id) {
    const table = openLudoTable({ game: newLudoGame([OWN_SEAT], 0), me: OWN_SEAT, watching: false })
    let isThere = false
    const match = followLudo(id, table, false, { adopt: () => (isThere = true), over: () => {}, leave: () => {} })
    endings.push(match.leave, table.close)
    return { watches: () => (isThere ? table.store.getState().watching : null), play: match.roll }
  },
  chess(id) {
    const match = followChessMatch(id, false)
    endings.push(match.start(() => {}))
    const seat = () => match.store.getState().view?.players.length
    return { watches: () => (seat() ? true : null), play: () => match.playOwnMove('e2e4') }
  },
  football(id) {
    const nothing = () => {}
    const match = followFootball(id, () => new Proxy({}, { get: () => nothing }) as never)
    endings.push(match.start())
    return { watches: () => (match.store.getState().view.players.length ? true : null), play: () => match.shootDisc(3, 20_000, 0) }
  },
  async yahtzee(id) {
    const table = new OnlineYahtzeeTable(await fetchMatch(id))
    endings.push(() => table.dispose())
    return { watches: () => table.get().watching, play: () => table.roll(NO_HOLDS) }
  },
  nard(id) {
    const { table, act, open } = joinNardMatch(id)
    endings.push(open())
    return { watches: () => (table.getState().ready ? table.getState().watching : null), play: act.roll }
  },
}

test.each(Object.keys(GAMES))('who has no seat at a match of %s is shown it, and does nothing there', async (game) => {
  const { world, calls } = server.standIn
  const match = openMatch(server.standIn, game, [world.addUser({ name: 'Reza' }), world.addUser({ name: 'Mina' })])
  const shown = await GAMES[game]!(match.id)
  await vi.waitFor(() => expect(shown.watches()).toBe(true))
  await shown.play()
  // It would have come before this one.
  await fetchMatch(match.id)
  const deeds = calls.filter(({ method, path }) => method !== 'GET' && path.includes(`/matches/${match.id}/`) && !path.endsWith('/pulse'))
  expect(deeds).toEqual([])
})

test('a match that doesn’t exist is asked for once, and the person hears of it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const fail = vi.fn()
  const followed = followMatch(424_242, { adopt: () => {}, hear: () => {}, fail }, { wire: eventWire() })
  endings.push(followed.stop)
  await vi.waitFor(() => expect(fail).toHaveBeenCalledOnce())
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'match' }))
  await vi.advanceTimersByTimeAsync(10_000)
  const { id } = openMatch(server.standIn, 'chess', [])
  await fetchMatch(id)
  expect(server.standIn.calls.filter(({ path }) => path.endsWith('/424242'))).toHaveLength(1)
})
