/*
 * Plays chess matches against the rules directly, with a clock that moves only when a test calls
 * `pass`. The helper holds the table, the time and the version that a server would hold, and feeds
 * each accepted turn back into them. `act` and `moves` are what players send; `pass` lets
 * everything happen that falls due by time, including the moves of the seats listed in `house`.
 */
import { expect, test } from 'vitest'
import { type ChessTable, chess } from './chess'

const SECOND = 1000
const MINUTE = 60 * SECOND
const DAY = 24 * 60 * MINUTE

/** A game with its own clock. As on the server, each step increases the match's version. */
function createGame(tc: string, house: number[] = []) {
  let now = 1_000_000
  let version = 0
  let table: ChessTable = chess.startBoard([0, 1], 7, { now, settings: { tc } })
  // Returns null for a refused action, and `{}` for one that was accepted without a step. Such a
  // turn replaces the table but leaves the version as it was.
  const applyTurn = (turn: { board: ChessTable; step: object | null } | null) => {
    if (!turn) return null
    table = turn.board
    if (turn.step) version++
    return turn.step ?? {}
  }
  const pass = (ms: number) => {
    now += ms
    // One event can lead to another, so the loop runs until nothing more is due. The verdict has
    // to be checked first: `nextEvent` needs a running game, whose deadline isn't null.
    while (!table.verdict && applyTurn(chess.anytime!.nextEvent(table, now, { isBot: (seat) => house.includes(seat), version })));
  }
  const act = (seat: number, name: string, data: object = {}) =>
    applyTurn(chess.actions[name]!.run(table, { version, ...data }, { seat, now, version }))
  return {
    pass,
    act,
    moves: (...ucis: string[]) => ucis.map((uci) => act(table.moves.length % 2, 'play', { uci })),
    see: () => ({ ...table, left: (chess.anytime!.deadline(table) ?? now) - now }),
  }
}

test('no clock runs before both players have moved; then the clock of the player to move runs', () => {
  const { moves, pass, see } = createGame('blitz')
  pass(20 * SECOND)
  moves('e2e4')
  pass(20 * SECOND)
  moves('e7e5')
  expect(see()).toMatchObject({ clock: [3 * MINUTE, 3 * MINUTE], left: 3 * MINUTE })
  pass(10 * SECOND)
  // Ten seconds were used and the blitz increment of two came back: 180 − 10 + 2 = 172 seconds.
  expect(moves('g1f3')).toEqual([{ kind: 'move', uci: 'g1f3', san: 'Nf3', clock: [3 * MINUTE - 8 * SECOND, 3 * MINUTE] }])
})

test.each([
  ['blitz', [], 31 * SECOND, '*', 'aborted'],
  ['blitz', ['e2e4'], 31 * SECOND, '*', 'aborted'],
  ['bullet', ['e2e4', 'e7e5'], 61 * SECOND, '0-1', 'flag'],
  ['daily', ['e2e4', 'e7e5', 'g1f3'], DAY + 1, '1-0', 'timeout'],
])('a player who doesn’t move in time: %s after %j', (tc, played, ms, result, reason) => {
  const { moves, pass, see } = createGame(tc)
  moves(...played)
  pass(ms - 2 * SECOND)
  expect(see().verdict).toBeNull()
  pass(2 * SECOND)
  expect(see()).toMatchObject({ verdict: { result, reason }, left: 0 })
})

test('a move counts once, on the player’s turn, and only if it is legal', () => {
  const { act, moves, see } = createGame('rapid')
  expect(act(1, 'play', { uci: 'e7e5' })).toBeNull()
  expect(act(0, 'play', { uci: 'e2e5' })).toBeNull()
  // The knights go out and back, so `g1f3` is legal again and it is white's turn. Only the version
  // can tell the old request from a new move.
  moves('g1f3', 'g8f6', 'f3g1', 'f6g8')
  // The same request arrives again through the slower channel.
  expect(act(0, 'play', { uci: 'g1f3', version: 0 })).toBeNull()
  expect(see().moves).toHaveLength(4)
})

test('a draw offer is answered by a move or a reply, and the number of offers is limited', () => {
  const { act, moves, pass, see } = createGame('rapid')
  const offer = (seat: number) => act(seat, 'draw', { answer: 'offer' })
  expect(offer(0)).toBeNull()
  moves('e2e4', 'e7e5')
  pass(5 * SECOND)
  expect(offer(0)).toMatchObject({ kind: 'offer', clock: [10 * MINUTE - 5 * SECOND, 10 * MINUTE] })
  expect(offer(0)).toEqual({})
  expect(act(0, 'draw', { answer: 'accept' })).toBeNull()
  moves('g1f3')
  expect(see().offer).toMatchObject({ seat: 0 })
  moves('b8c6')
  expect(see().offer).toBeNull()
  offer(0)
  expect(act(1, 'draw', { answer: 'decline' })).toMatchObject({ kind: 'decline' })
  offer(0)
  act(1, 'draw', { answer: 'decline' })
  expect(offer(0)).toBeNull()
  offer(1)
  // White has no offers left, but an offer made while black's is open accepts it.
  offer(0)
  expect(see().verdict).toEqual({ result: '1/2-1/2', reason: 'agreed' })
})

test('a player can abort the game until their own first move, and resign at any time', () => {
  const early = createGame('blitz')
  early.moves('e2e4')
  expect(early.act(0, 'abort')).toBeNull()
  early.act(1, 'abort')
  expect(early.see().verdict).toEqual({ result: '*', reason: 'aborted' })
  const late = createGame('blitz')
  late.moves('e2e4', 'e7e5')
  expect(late.act(1, 'abort')).toBeNull()
  late.act(1, 'leave')
  expect(late.see().verdict).toEqual({ result: '1-0', reason: 'resign' })
})

test('a resident takes time to move, answers an offer, and plays to the end', () => {
  const { act, moves, pass, see } = createGame('blitz', [1])
  moves('e2e4')
  pass(400)
  // A resident's first blitz move takes at least 750 ms: half of 1500, because the game is in its
  // first eight moves.
  expect(see().moves).toHaveLength(1)
  pass(10 * SECOND)
  expect(see().moves).toHaveLength(2)
  act(0, 'draw', { answer: 'offer' })
  pass(3 * SECOND)
  expect(see().offer).toBeNull()
  const alone = createGame('blitz', [0, 1])
  alone.pass(DAY)
  // Running out of time isn't in this list, because a resident uses at most a twelfth of the clock
  // for a move.
  expect(alone.see().verdict?.reason).toMatch(/checkmate|stalemate|material|fifty|repetition|agreed/)
})
