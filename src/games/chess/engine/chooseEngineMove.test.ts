/*
 * Checks how the bot chooses its move: from the opening book, by a plain search or by a weighted
 * draw among scored moves. The random source is passed in, mostly as a constant, so that each draw
 * has a known result. OFF_BOOK keeps the book out where the search itself is tested. Two tests
 * replace the clock, one so that time never runs out and the other so that it soon does.
 */
import { describe, expect, test, vi } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { Board, START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { chooseEngineMove } from './chooseEngineMove'
import { bookNext } from './openingBook'
import { MATE_SCORE, Searcher } from './searcher'

const searcher = new Searcher(16)
/** An opening that isn't in the book. */
const OFF_BOOK = ['a2a3']

/**
 * The position comes from `fen` alone; `moves` only matter for the book. The engine's 0 for no
 * move becomes an empty string, because it can't be written in UCI.
 */
function chooseMove(fen: string, level: number, moves: string[], random: () => number) {
  const board = new Board(fen)
  const { move, ...rest } = chooseEngineMove(searcher, board, level, moves, random)
  return { uci: move === 0 ? '' : board.uci(move), ...rest }
}

test.each([
  ['by a rook', 1, 3, '6k1/5ppp/8/8/8/8/8/4R1K1 w - - 0 1'],
  ['by two rooks', 3, 5, '7k/8/8/8/8/8/R7/1R5K w - - 0 1'],
  ['by a queen sacrifice', 3, 5, 'r1bq2r1/b4pk1/p1pp1p2/1p2pP2/1P2P1PB/3P4/1PPQ2P1/R3K2R w - - 0 1'],
  ['by a quiet queen move', 5, 8, 'r3k2r/ppp2Npp/1b5n/4p2b/2B1P2q/BQP2P2/P5PP/RN5K w kq - 1 1'],
])('a mate %s in %i plies is played from level %i on', (_, plies, from, fen) => {
  // Stops the clock, so that the engine has enough time even on a busy machine.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0)
  for (let level = from; level <= 10; level++) {
    // A draw of 0 is below every slip of levels 3 to 7, so it would pick a worse move if a mate
    // didn't take precedence. The exact score also proves the length of the mate.
    for (const drawn of [0, 0.999]) expect(chooseMove(fen, level, OFF_BOOK, () => drawn).score).toBe(MATE_SCORE - plies)
  }
  clock.mockRestore()
})

describe('the opening book', () => {
  test('prefers moves that occur in more lines', () => {
    expect(bookNext([])).toEqual([
      { uci: 'e2e4', lines: 29 },
      { uci: 'd2d4', lines: 14 },
      { uci: 'c2c4', lines: 3 },
      { uci: 'g1f3', lines: 2 },
    ])
    // The four moves occur in 48 lines. 0.6 × 48 = 28.8 still falls within the 29 of e2e4, 0.61
    // gives 29.28 and so d2d4, and 0.9 gives 43.2, just past the 43 of the first two.
    expect([0, 0.6, 0.61, 0.9, 0.999].map((drawn) => chooseMove(START_FEN, 1, [], () => drawn).uci)).toEqual([
      'e2e4',
      'e2e4',
      'd2d4',
      'c2c4',
      'g1f3',
    ])
  })

  // Level 1 has a book limit of 2, which two played moves already reach. The long line has 11
  // plies, well below the 20 of level 10.
  test.each([
    ['is used for only two plies at the lowest level', 1, 'e2e4 e7e5', false],
    ['is used to the end of a line at the highest level', 10, 'd2d4 g8f6 c2c4 g7g6 b1c3 d7d5 c4d5 f6d5 e2e4 d5c3 b2c3', true],
  ])('%s', (_, level, line, book) => {
    const moves = line.split(' ')
    expect(chooseMove(new GameLine(START_FEN, moves).board.fen(), level, moves, () => 0.5).book).toBe(book)
  })

  test('contains only legal lines', () => {
    const checkLines = (moves: string[]): void => {
      for (const { uci } of bookNext(moves)) {
        const line = [...moves, uci]
        // GameLine stops at the first illegal move, so an illegal book move would leave fewer sans
        // than moves.
        expect(new GameLine(START_FEN, line).sans).toHaveLength(line.length)
        checkLines(line)
      }
    }
    checkLines([])
  })

  test('is skipped if its move is illegal', () => {
    // Each first move of the book starts from a square that is empty here, so the search has to
    // find a king or rook move.
    expect(chooseMove('4k3/8/8/8/8/8/8/4K2R w K - 0 1', 8, [], () => 0)).toMatchObject({
      book: false,
      uci: expect.stringMatching(/^[eh]1/),
    })
  })
})

describe('the weaker levels', () => {
  const board = new Board('r1bqkbnr/pppp1ppp/2n5/4p3/4P3/5N2/PPPP1PPP/RNBQKB1R w KQkq - 2 3')
  // Depth 1 is that of levels 1 and 2, so the ranking is the one from which they choose.
  const ranked = new Searcher(16).scoreAll(board, 1).map(({ move }) => board.uci(move))

  test('sometimes choose from the worse half of the moves', () => {
    const half = Math.floor(ranked.length / 2)
    // The first 0 is below the slip of 0.22, and the second picks the first move of the worse
    // half.
    expect(chooseMove(board.fen(), 1, OFF_BOOK.concat('a7a6'), () => 0).uci).toBe(ranked[half])
  })

  test('play better the higher they are', () => {
    const random = mulberry32(4)
    const ranks = [1, 2].map((level) => {
      let sum = 0
      for (let i = 0; i < 400; i++) sum += ranked.indexOf(chooseMove(board.fen(), level, OFF_BOOK.concat('a7a6'), random).uci)
      return sum / 400
    })
    // Rank 0 is the best move, so a lower average means stronger play. The fixed seed makes both
    // averages repeatable.
    expect(ranks[0]).toBeLessThan(ranked.length / 2)
    expect(ranks[1]).toBeLessThan(ranks[0]! - 1)
  })

  // With a draw of 0, level 1 would slip in the first case if that didn't require more than two
  // moves.
  test.each([
    ['make no deliberate mistake if there are only two moves', '7k/8/5K2/8/8/8/P7/8 b - - 0 1', 'h8h7'],
    ['return no move if there is none', '7k/5Q2/6K1/8/8/8/8/8 b - - 0 1', ''],
  ])('%s', (_, fen, uci) => {
    expect(chooseMove(fen, 1, OFF_BOOK, () => 0).uci).toBe(uci)
  })
})

test('a time limit ends the search on a board full of queens', () => {
  let now = 0
  // Each reading advances the clock by a second, so the limit of 3000 ms is passed after a few
  // readings. Level 1 has no limit of its own.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 1000))
  expect(chooseMove('qqqqkqqq/2q2q2/8/8/8/8/2Q2Q2/QQQQKQQQ w - - 0 1', 1, OFF_BOOK, () => 0.5).uci).toHaveLength(4)
  clock.mockRestore()
  expect(now).toBeGreaterThan(3000)
})

test.each([
  [-3, 1],
  [14, 10],
])('level %i counts as level %i', (requestedLevel, level) => {
  // For the fourth ply, the highest level still uses the book, but the lowest doesn't.
  const moves = ['e2e4', 'e7e5', 'g1f3']
  // Three moves are played: 3 is below the book limit of 20, but not below 2.
  expect(chooseMove(new GameLine(START_FEN, moves).board.fen(), requestedLevel, moves, () => 0.5).book).toBe(level === 10)
})
