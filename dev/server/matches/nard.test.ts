import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fetchNardMatch, joinNardQueue } from '#/games/nard/online/nardCalls'
import type { NardState } from '#/games/nard/rules/nardMatch'
import { nardSequences } from '#/games/nard/rules/nardMoves'
import { standInForTests } from '../standInForTests'
import { matchById, playAction } from './matches'

const server = standInForTests()
// A user who hasn't asked for some seconds leaves the queue, and a busy machine may need longer than that.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** Seats two users who wait for the same match. The app is signed in as the second one. */
async function startNardMatch(to: number) {
  await server.signIn({ email: 'sara@example.com' })
  expect(await joinNardQueue(to)).toBeNull()
  await server.signIn({ email: 'reza@example.com' })
  const match = matchById(server.standIn, (await joinNardQueue(to))?.id)
  // Ordered by seat, so act(0, ...) acts for whoever got seat 0, no matter who joined first.
  const players = match.seats.map(({ user }) => server.standIn.world.users.get(user!)!)
  // A function, because each action replaces the board and a stored state would be outdated.
  const now = () => (match.board as { nard: NardState }).nard
  // The spread of data comes after version, so a test can send an old version on purpose.
  const act = (seat: number, name: string, data: object = {}) =>
    playAction(server.standIn, players[seat]!, match.id, name, { version: match.version, ...data })
  return { match, now, act }
}

test('a match begins with the opening throw, and each turn is one step', async () => {
  const { match, now, act } = await startNardMatch(1)
  expect(await fetchNardMatch(match.id, 0)).toMatchObject({
    version: 1,
    nard: { phase: 'move', match: { target: 1 } },
    rows: [{ version: 1, action: 'open' }],
  })
  const { turn, board, dice } = now()
  const { steps } = nardSequences(board, turn, dice)[0]!
  expect(() => act(1 - turn, 'play', { steps })).toThrow('not_your_turn')
  expect(() => act(turn, 'play', { steps: steps.slice(1) })).toThrow('incomplete')
  act(turn, 'play', { steps })
  expect(now()).toMatchObject({ phase: 'roll', turn: 1 - turn })
  // The opening was version 1 and the move made it 2, so this fails on its version although the
  // seat is right.
  expect(() => act(1 - turn, 'roll', { version: 1 })).toThrow('stale_turn')
  expect(() => act(1 - turn, 'cube', { what: 'double' })).toThrow('cannot_double')
  expect((await fetchNardMatch(match.id, 1)).rows).toMatchObject([{ version: 2, seat: turn, events: [{ t: 'step' }, { t: 'step' }] }])
})

test('refusing a double ends the game, and the next game begins by itself', async () => {
  const { now, act } = await startNardMatch(3)
  const { turn, board, dice } = now()
  act(turn, 'play', { steps: nardSequences(board, turn, dice)[0]!.steps })
  act(1 - turn, 'cube', { what: 'double' })
  // The offer came from 1 - turn, so turn has to answer. Dropping gives the point to the other
  // side: with turn 1 the score is [1, 0].
  act(turn, 'cube', { what: 'drop' })
  expect(now()).toMatchObject({ phase: 'move', match: { game: 2, score: turn ? [1, 0] : [0, 1] } })
})

test('leaving loses the match', async () => {
  const { match, now, act } = await startNardMatch(5)
  act(1, 'leave')
  expect(now()).toMatchObject({ phase: 'over', last: { resigned: true, winner: 0 }, match: { score: [5, 0] } })
  expect(match).toMatchObject({ state: 'done', result: { players: [{ place: 1 }, { place: 2 }] } })
})

test('the server plays for a player whose time ran out, game after game until the match ends', async () => {
  const { match } = await startNardMatch(3)
  ;(match.board as { since: number }).since -= 24 * 3_600_000
  // The decision now began 24 hours earlier, room for 1440 turns of 60 seconds. This fetch makes
  // the server play those that are due.
  const { nard, rows } = await fetchNardMatch(match.id, 1)
  expect(nard.phase).toBe('over')
  expect(new Set(rows.map(({ action }) => action))).toEqual(new Set(['auto']))
  expect(rows.at(-1)!.events.at(-1)).toMatchObject({ t: 'match' })
  expect(match.state).toBe('done')
})
