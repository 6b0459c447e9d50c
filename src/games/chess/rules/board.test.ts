/*
 * Checks the chess rules in three ways: counts of move sequences against known totals, random
 * games that compare the board's step-by-step state with a fresh calculation, and tables of single
 * positions. Where a table gives moves as text, they run through GameLine, so parsing and notation
 * are covered too. The random games depend on a fixed seed, which keeps their expected endings
 * repeatable.
 */
import { describe, expect, test } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { Board, START_FEN } from './board'
import { GameLine } from './gameLine'
import { perft } from './perft.testing'
import { BLACK, KING, WHITE } from './pieces'
import { squareIndex } from './squares'

// A wrong total reveals a missing or extra move somewhere in the tree, but not which one. The
// third row holds a rare trap: after c7c5, the capture b5xc6 en passant would clear two pawns from
// the fifth rank at once and expose the king on a5 to the rook on h5.
test.each([
  [START_FEN, 4, 197281],
  ['r3k2r/p1ppqpb1/bn2pnp1/3PN3/1p2P3/2N2Q1p/PPPBBPPP/R3K2R w KQkq - 0 1', 3, 97862],
  ['8/2p5/3p4/KP5r/1R3p1k/8/4P1P1/8 w - - 0 1', 4, 43238],
  ['r3k2r/Pppp1ppp/1b3nbN/nP6/BBP1P3/q4N2/Pp1P2PP/R2Q1RK1 w kq - 0 1', 3, 9467],
  ['rnbq1k1r/pp1Pbppp/2p5/8/2B5/8/PPP1NnPP/RNBQK2R w KQ - 1 8', 3, 62379],
  ['r4rk1/1pp1qppp/p1np1n2/2b1p1B1/2B1P1b1/P1NP1N2/1PP1QPPP/R4RK1 w - - 0 10', 3, 89890],
  ['n1n5/PPPk4/8/8/8/8/4Kppp/5N1N b - - 0 1', 4, 182838],
])('%s has the published number of move sequences of %i plies', (fen, plies, lines) => {
  expect(perft(new Board(fen), plies)).toBe(lines)
})

/** The complete state of a position, for comparison. */
const stateOf = (board: Board) => ({
  fen: board.fen(),
  key: [board.hashLo, board.hashHi],
  worth: [board.mg, board.eg],
  counts: [...board.counts],
  kings: [...board.kings],
  check: board.inCheck(),
})

test('in random games, undoing moves restores the board, and every game ends by the rules', () => {
  const random = mulberry32(1)
  const ends = new Set<string>()
  let longest = 0
  for (let game = 0; game < 20; game++) {
    const board = new Board()
    let verdict = board.verdict()
    for (; !verdict.over; verdict = board.verdict()) {
      const before = stateOf(board)
      const legal = board.legal()
      // Each legal move is tried and taken back, not just the one played, so captures, castling
      // and promotions all have to restore the row they started from.
      for (const move of legal) {
        board.make(move)
        board.unmake()
      }
      board.makeNull()
      board.unmakeNull()
      expect(stateOf(board)).toEqual(before)

      board.make(legal[Math.floor(random() * legal.length)]!)
      // A clone goes through FEN and computes its key, values and counts from scratch, while the
      // played board updates them move by move. Equality shows that the updates don't drift. The
      // clone also looks for check from all directions, where the played board mostly examines
      // just the last move.
      expect(stateOf(board)).toEqual(stateOf(board.clone()))
      expect([board.counts[WHITE | KING], board.counts[BLACK | KING]]).toEqual([1, 1])
    }
    ends.add(verdict.reason)
    longest = Math.max(longest, board.plies)
  }
  // Depends on the seed: other random games could end for a different set of reasons.
  expect([...ends].sort()).toEqual(['checkmate', 'fifty', 'material', 'stalemate'])
  // The history arrays start with 256 rows and double when full, so a game of more than 512 plies
  // has made them grow twice.
  expect(longest).toBeGreaterThan(512)
})

describe('positions as text (FEN)', () => {
  test.each([
    ['castling rights without a rook on its square are dropped', 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBN1 w KQkq - 0 1', 'Qkq - 0 1'],
    [
      'an en passant square is dropped if no pawn can take there',
      'rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq e3 0 1',
      'KQkq - 0 1',
    ],
    [
      'an en passant square is dropped if no pawn has just passed it',
      'rnbqkbnr/ppp1pppp/8/4P3/8/8/PPPP1PPP/RNBQKBNR w KQkq d6 0 3',
      'KQkq - 0 3',
    ],
    ['missing move counters get their defaults', 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq -', 'KQkq - 0 1'],
    ['impossible move counters are limited', 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - -5 1e99', 'KQkq - 0 9999'],
  ])('%s', (_, fen, end) => {
    // The leading space makes the castling field match as a whole. Without it, KQkq would pass
    // where Qkq is expected.
    expect(new Board(fen).fen().endsWith(` ${end}`)).toBe(true)
  })

  test.each(['', '8/8/8/8/8/8/8/8 w -', 'x7/8/8/8/8/8/8/8 w - -', 'ppppppppp/8/8/8/8/8/8/8 w - -', '8/8/8/8/8/8/8/8/p7 w - -'])(
    '"%s" is rejected and leaves the board unchanged',
    (fen) => {
      const board = new Board()
      expect(() => board.load(fen)).toThrow('bad fen')
      // Holds because load parses the whole text before it writes its first field.
      expect(board.fen()).toBe(START_FEN)
    },
  )
})

// Each row gives a position, a move in UCI notation and the expected SAN, or null for a refused
// move. In the row with the pinned knight, the rook on e7 holds the knight on e3 in front of its
// king, so only the b1 knight can go to d2.
test.each([
  ['the file tells two knights apart', '4k3/8/8/8/8/8/8/1N2KN2 w - - 0 1', 'b1d2', 'Nbd2'],
  ['the rank tells two rooks apart', '4k3/8/8/8/8/R7/8/R3K3 w - - 0 1', 'a1a2', 'R1a2'],
  ['file and rank tell three queens apart', '1k6/8/8/8/4Q2Q/8/8/K6Q w - - 0 1', 'h4e1', 'Qh4e1'],
  ['a knight needs no file if the other one is pinned', '4k3/4r3/8/8/8/4N3/8/1N2K3 w - - 0 1', 'b1d2', 'Nd2'],
  ['a pawn captures, becomes a queen and gives checkmate', '3rk3/4P3/4K3/8/8/8/8/3R4 w - - 0 1', 'e7d8', 'exd8=Q#'],
  ['a pawn becomes a knight and gives check', '8/2k1P3/8/8/8/8/8/4K3 w - - 0 1', 'e7e8n', 'e8=N+'],
  ['en passant', 'rnbqkbnr/1pp1pppp/p7/3pP3/8/8/PPPP1PPP/RNBQKBNR w KQkq d6 0 3', 'e5d6', 'exd6'],
  ['castling with check', '5k2/8/8/8/8/8/8/4K2R w K - 0 1', 'e1g1', 'O-O+'],
  ['castling is legal if only b1 is attacked', '1r2k3/8/8/8/8/8/8/R3K3 w Q - 0 1', 'e1c1', 'O-O-O'],
  ['castling through an attacked square is illegal', '3rk3/8/8/8/8/8/8/R3K3 w Q - 0 1', 'e1c1', null],
  ['a promotion before the last rank is illegal', START_FEN, 'e2e4q', null],
  ['an incomplete move is refused', START_FEN, 'e2e', null],
])('%s', (_, fen, uci, san) => {
  expect(new GameLine(fen).play(uci)).toBe(san)
})

// The counter rows start at 99, so one quiet move reaches 100. In the repetition row, the start
// position occurs at plies 0, 4 and 8. In the row after it, h1h2 gives up the castling right, so
// the position at ply 0 differs and the final one has occurred only twice.
test.each([
  ['fool’s mate', START_FEN, 'f2f3 e7e5 g2g4 d8h4', { over: true, check: true, result: '0-1', reason: 'checkmate' }],
  [
    'a player who isn’t in check but has no legal move is stalemated',
    '7k/8/6K1/8/8/8/8/5Q2 w - - 0 1',
    'f1f7',
    { over: true, check: false, result: '1/2-1/2', reason: 'stalemate' },
  ],
  ['bishops on squares of the same colour end the game', '4kb2/8/8/8/8/8/8/2B1K3 w - - 0 1', '', { over: true, reason: 'material' }],
  ['bishops on squares of different colours don’t end the game', '2b1k3/8/8/8/8/8/8/2B1K3 w - - 0 1', '', { over: false }],
  ['two knights', '4k3/8/8/8/8/8/8/1N2K1N1 w - - 0 1', '', { over: false }],
  [
    'a hundred plies without a capture or pawn move end the game',
    '4k3/8/8/8/8/8/8/R3K3 w - - 99 80',
    'a1a2',
    { over: true, reason: 'fifty' },
  ],
  [
    'a checkmate counts before the fifty-move rule',
    '7k/8/6K1/8/8/8/8/5Q2 w - - 99 80',
    'f1f8',
    { over: true, result: '1-0', reason: 'checkmate' },
  ],
  [
    'a position that occurs for the third time ends the game',
    START_FEN,
    'g1f3 g8f6 f3g1 f6g8 g1f3 g8f6 f3g1 f6g8',
    { over: true, reason: 'repetition' },
  ],
  [
    'positions with different castling rights don’t count as repeated',
    '4k3/8/8/8/8/8/8/4K2R w K - 0 1',
    'h1h2 e8e7 h2h1 e7e8 h1h2 e8e7 h2h1 e7e8',
    { over: false },
  ],
])('%s', (_, fen, moves, verdict) => {
  // Only the fields named in a row are compared, so a row can leave out check or result.
  expect(new GameLine(fen, moves.split(' ')).board.verdict()).toMatchObject(verdict)
})

test('a game line keeps the moves before the first illegal one', () => {
  // The pawn on e5 blocks e4e5. The knight move after it would be legal for White, but is dropped
  // too: the line stops at the first illegal move and doesn't skip it.
  const line = new GameLine(START_FEN, ['e2e4', 'e7e5', 'e4e5', 'g1f3'])
  expect(line.ucis()).toEqual(['e2e4', 'e7e5'])
  expect(line.undo() && line.undo()).toBe(true)
  expect(line).toMatchObject({ turn: 'w', sans: [] })
  expect(line.undo()).toBe(false)
  expect(line.board.fen()).toBe(START_FEN)
})

test('a single minor piece can’t mate when the opponent’s time has run out', () => {
  const board = new Board('4k1n1/8/8/8/8/8/8/2B1K1N1 w - - 0 1')
  // White has a bishop and a knight, Black just a knight.
  expect([board.canMate(WHITE), board.canMate(BLACK)]).toEqual([true, false])
  expect(board.pieceAt(squareIndex('g8'))).toEqual({ c: 'b', k: 'n' })
})
