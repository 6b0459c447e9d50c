/*
 * Checks the evaluation on its own, then the search on positions with a known outcome: forced
 * mates, a perpetual check, a single legal move and a finished game. Further tests cover the
 * limits, the transposition table and the scoring of root moves. Most searches go through `solve`,
 * which creates a new searcher by default, so no table entries pass from one test to another.
 */
import { describe, expect, test } from 'vitest'
import { Board, START_FEN } from '../rules/board'
import { evaluate } from './evaluate'
import { MATE_SCORE, Searcher } from './searcher'

const MIDDLE_GAME = 'r4rk1/1pp1qppp/p1np1n2/2b1p1B1/2B1P1b1/P1NP1N2/1PP1QPPP/R4RK1 w - - 0 10'

/** The engine's search result with moves as text. The number of nodes is limited, so that a bug fails the test instead of blocking it. */
function solve(fen: string, limits: { depth?: number; nodes?: number }, searcher = new Searcher(16)) {
  const board = new Board(fen)
  const { pv, move, ...found } = searcher.search(board, { nodes: 3_000_000, ...limits })
  // The search makes its moves on the caller's board, so each one must be undone, even after an
  // interruption.
  expect(board.fen()).toBe(new Board(fen).fen())
  return { ...found, move: move && board.uci(move), line: pv.map((next) => board.uci(next)).join(' ') }
}

describe('the evaluation of a position', () => {
  // The third position mirrors the second with the colors swapped. Both give 272, because scores
  // are from the perspective of the side to move.
  test.each([
    ['an equal position, with a bonus for the side to move', START_FEN, 10],
    ['a pawn about to promote', '7k/P7/8/8/8/8/8/K7 w - - 0 1', 94 + 178 - 53 + 43 + 10],
    ['a black pawn about to promote', 'k7/8/8/8/8/8/p7/7K b - - 0 1', 94 + 178 - 53 + 43 + 10],
  ])('%s', (_, fen, score) => {
    expect(evaluate(new Board(fen))).toBe(score)
  })

  test('in a won endgame, the losing king in the corner scores higher', () => {
    const corner = evaluate(new Board('k7/8/8/8/4K3/8/8/4Q3 w - - 0 1'))
    const center = evaluate(new Board('8/8/8/3k4/8/4K3/8/4Q3 w - - 0 1'))
    expect(corner).toBeGreaterThan(center + 100)
  })
})

// In the zugzwang position neither side has two pieces besides pawns, so the null move is not
// tried. It would hide that having to move is what loses.
test.each([
  ['in one', '6k1/5ppp/8/8/8/8/8/4R1K1 w - - 0 1', 1, 'e1e8'],
  ['in one, on the last ply before a draw by the fifty-move rule', '7k/8/6K1/8/8/8/8/5Q2 w - - 99 80', 1, 'f1f8'],
  ['in two, by a queen sacrifice', 'r1bq2r1/b4pk1/p1pp1p2/1p2pP2/1P2P1PB/3P4/1PPQ2P1/R3K2R w - - 0 1', 3, 'd2h6'],
  ['in two, by zugzwang', 'kbK5/pp6/1P6/8/8/8/8/R7 w - - 0 1', 3, 'a1a6'],
  ['in three', 'r3k2r/ppp2Npp/1b5n/4p2b/2B1P2q/BQP2P2/P5PP/RN5K w kq - 1 1', 5, 'c4b5'],
])('finds a mate %s and searches no deeper', (_, fen, plies, move) => {
  const found = solve(fen, { depth: 9 })
  // A mate in two moves takes 3 plies and scores 29997. Scores beyond 29800 end the deepening,
  // hence a depth below 9.
  expect(found).toMatchObject({ move, score: MATE_SCORE - plies })
  expect(found.depth).toBeLessThan(9)
})

test('a mate in the transposition table is counted from the position that looks it up', () => {
  const searcher = new Searcher(16)
  const board = new Board('r3k2r/ppp2Npp/1b5n/4p2b/2B1P2q/BQP2P2/P5PP/RN5K w kq - 1 1')
  const { pv, score } = searcher.search(board, { depth: 9, nodes: 3_000_000 })
  expect(score).toBe(MATE_SCORE - 5)
  // One move by each side leaves the same player to move, now 3 plies from the mate. The same
  // searcher still holds the entries of the first search, and without the conversion by ply they
  // could return outdated distances.
  for (const move of pv.slice(0, 2)) board.make(move)
  expect(searcher.search(board, { depth: 9, nodes: 3_000_000 }).score).toBe(MATE_SCORE - 3)
})

test('finds a perpetual check that saves a lost game', () => {
  // The 0 is a draw score: the checks lead back to an earlier position, which `isDrawn` accepts.
  expect(solve('6k1/5p1p/8/6Q1/8/8/qr6/7K w - - 0 1', { depth: 8 })).toMatchObject({ move: 'g5d8', score: 0 })
})

test.each([
  ['stops early if there is only one legal move', '7k/8/8/8/8/8/6q1/7K w - - 0 1', { move: 'h1g2', depth: 2 }],
  ['finds no move after a checkmate', '4R1k1/5ppp/8/8/8/8/8/6K1 b - - 0 1', { move: 0, score: 0, depth: 0, line: '' }],
])('%s', (_, fen, found) => {
  expect(solve(fen, { depth: 9 })).toMatchObject(found)
})

test('an interrupted search returns the result of the last completed depth', () => {
  const cut = solve(MIDDLE_GAME, { nodes: 50_000 })
  expect(cut.depth).toBeGreaterThan(2)
  // A limit by nodes is repeatable, unlike one by time, so a new searcher reaches the same result
  // at this depth.
  const { nodes, ...whole } = solve(MIDDLE_GAME, { depth: cut.depth })
  expect(cut).toMatchObject(whole)
  expect(cut.nodes).toBeGreaterThan(nodes)
  // The limit is checked every 2048 nodes: 24 × 2048 = 49,152 is still below it, so the search
  // stops at 51,200, plus a few nodes while it unwinds.
  expect(cut.nodes).toBeLessThan(52_100)
})

test.each([{}, { ms: 0 }, { ms: 0, nodes: 0 }])('without any limit (%o) the search still ends', (limits) => {
  const board = new Board(MIDDLE_GAME)
  const { move, depth } = new Searcher(16).search(board, limits)
  expect(board.legal()).toContain(move)
  expect(depth).toBe(1)
})

test('every root move gets a score, sorted from the best', () => {
  const board = new Board(MIDDLE_GAME)
  const scored = new Searcher(16).scoreAll(board, 1)
  expect(scored.map(({ move }) => move).sort()).toEqual(board.legal().sort())
  // `map` creates a new array, so sorting it leaves the order under test untouched.
  expect(scored.map(({ score }) => score)).toEqual(scored.map(({ score }) => score).sort((a, b) => b - a))
})
