/*
 * Checks how a match's board data turns into clocks and results, with one finished match as the
 * base. Tests that need another situation copy that state and override some fields, so the real
 * parsers fill in the rest. The last test goes through the stash and the store instead.
 */
import { expect, test } from 'vitest'
import { parseMatch } from '../../platform/match/gameMatch'
import { stashMatch } from '../../platform/match/stashedMatch'
import { type ChessMatchState, outcomeOf, seatClock, toChessMatchView } from './chessMatchState'
import { followChessMatch } from './followChessMatch'

/**
 * Three moves leave seat 1 to move (3 % 2), and the opening is over, since both sides have moved.
 */
const moves = ['e2e4', 'e7e5', 'g1f3']
const stateAfter = (reason: string): ChessMatchState => {
  const board = { moves, clock: [41_000, 2700], tc: 'bullet', draw_offer: null, verdict: { result: '1-0', reason } }
  const view = toChessMatchView(parseMatch({ id: 1, game: 'chess', state: 'done', version: 3, players: [], board })!)
  return { phase: 'over', watching: false, view, moves, pending: null, version: 3, crowd: 0, notice: null, reviewPly: null, fresh: false }
}

test.each([
  ['flag', 0],
  ['flag_material', 0],
  ['resign', 2700],
])('when a game has ended by %s, the clock of the side to move shows %i ms', (reason, left) => {
  expect([0, 1].map((seat) => seatClock(stateAfter(reason), seat, 0)?.left)).toEqual([41_000, left])
})

// The pending `g8f6` isn't in `moves`, so seat 1 is still to move. Its stored 2700 ms give way to
// the 2000 ms until the deadline, which is below the 10,000 ms for `low`.
test('the clock runs until the server has the move', () => {
  const { view, ...state } = stateAfter('resign')
  const running = { ...state, phase: 'playing', pending: 'g8f6', view: { ...view!, verdict: null, state: 'playing', deadline: 1 } } as const
  expect(seatClock(running, 1, 2000)).toEqual({ left: 2000, running: true, low: true })
})

// Without moves, seat 0 is to move. Seat 1 gets null instead of a clock, hence undefined after
// `?.`.
test('in a daily game, the clock of the side to move runs from the start', () => {
  const { view, ...state } = stateAfter('resign')
  const daily = { ...view!, verdict: null, state: 'playing', deadline: 1, tc: 'daily' } as const
  const fresh = { ...state, phase: 'playing', moves: [], view: daily } as const
  expect([0, 1].map((seat) => seatClock(fresh, seat, 2000)?.running)).toEqual([true, undefined])
})

test.each([
  ['void', null, 'void'],
  ['done', null, 'over'],
  ['done', { result: '1/2-1/2', reason: 'agreed' }, 'draw'],
  ['done', { result: '0-1', reason: 'resign' }, 'win'],
] as const)('a match that is %s with the verdict %j reads “%s” to Black', (state, verdict, outcome) => {
  expect(outcomeOf({ ...stateAfter('resign').view!, state, verdict }, 1)).toBe(outcome)
})

test('a match without moves can be opened', () => {
  stashMatch(parseMatch({ id: 5, game: 'chess', board: {} })!)
  expect(followChessMatch(5, false).store.getState()).toMatchObject({ phase: 'playing', moves: [] })
})
