import { expect, test } from 'vitest'
import { readMatch } from '../../platform/match/gameMatch'
import { type ChessMatchState, seatClock, toChessMatchView } from './chessMatchState'

const moves = ['e2e4', 'e7e5', 'g1f3']
const after = (reason: string): ChessMatchState => {
  const board = { moves, clock: [41_000, 2700], tc: 'bullet', draw_offer: null, verdict: { result: '1-0', reason } }
  const view = toChessMatchView(readMatch({ id: 1, game: 'chess', state: 'done', version: 3, players: [], board })!)
  return { phase: 'over', watching: false, view, moves, pending: null, version: 3, crowd: 0, notice: null, reviewPly: null, fresh: false }
}

test.each([
  ['flag', 0],
  ['flag_material', 0],
  ['resign', 2700],
])('when a game has ended by %s, the clock of the side to move shows %i ms', (reason, left) => {
  expect([0, 1].map((seat) => seatClock(after(reason), seat, 0)?.left)).toEqual([41_000, left])
})
