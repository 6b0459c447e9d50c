import { bench, describe } from 'vitest'
import { Board, START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { perft } from '../rules/perft.testing'
import { chooseEngineMove } from './chooseEngineMove'
import { Searcher } from './searcher'

// Runs in Chromium, because the Node runner wraps every import, which makes the engine seven times slower.

const MANY_MOVES = 'r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq - 0 1'
/** For levels without a time limit, the slowest of five thousand positions from real and random games. */
const MANY_EXCHANGES = 'r3k3/5p2/p3bp1r/2n1Q1N1/Pb6/2pqn1KP/1B3PB1/2R4R b q - 1 31'

describe('the rules', () => {
  const board = new Board(MANY_MOVES)
  bench('97,862 moves generated, made and undone', () => {
    perft(board, 3)
  })

  const knights = ['g1f3', 'g8f6', 'f3g1', 'f6g8']
  const long = Array.from({ length: 200 }, (_, i) => knights[i % 4]!)
  bench('a game of 200 plies replayed', () => {
    new GameLine(START_FEN, long)
  })
})

describe('the engine', () => {
  const searcher = new Searcher(19)
  bench('200,000 positions', () => {
    searcher.clear()
    searcher.search(new Board(MANY_MOVES), { nodes: 200_000 })
  })
  bench('a search limited to 100 ms takes at most 20 ms more', () => {
    searcher.search(new Board(MANY_MOVES), { ms: 100 })
  })
})

// A cheap phone is four times slower, and should still reply within a second.
describe('a bot without a time limit, at its slowest', () => {
  const searcher = new Searcher(19)
  for (let level = 1; level <= 7; level++) {
    bench(`level ${level}`, () => {
      searcher.clear()
      chooseEngineMove(searcher, new Board(MANY_EXCHANGES), level, ['a2a3'])
    })
  }
})
