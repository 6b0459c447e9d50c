/*
 * Runs short games through `reviewGame` with a real searcher, and checks the grading functions
 * directly with fixed numbers. The `review` helper drives the generator to its end and returns its
 * result together with the yielded progress. The searches are limited by time, so the game tests
 * use ranges and patterns where the engine's choice may vary.
 */
import { expect, test } from 'vitest'
import { Board, START_FEN } from '../rules/board'
import { WHITE } from '../rules/pieces'
import { squareIndex } from '../rules/squares'
import { gradeMove, isSacrifice, moveAccuracy, splitMateScore, winPercent } from './gradeMove'
import { reviewGame } from './reviewGame'
import { Searcher } from './searcher'

const searcher = new Searcher(16)
const review = (moves: string, start = START_FEN) => {
  // Splitting an empty string gives one empty item. `filter` removes it, so that '' means a game
  // without moves.
  const steps = reviewGame(searcher, { start, moves: moves.split(' ').filter(Boolean), ms: 20 })
  const progress: number[] = []
  // A `for...of` loop would drop the generator's return value, which is the review itself.
  for (;;) {
    const { done, value } = steps.next()
    if (done) return { ...value, progress }
    progress.push(value)
  }
}

test('a game is graded move by move until checkmate', () => {
  const { moves, accuracy, progress } = review('f2f3 e7e5 g2g4 d8h4')
  expect(progress).toEqual([1, 2, 3, 4])
  expect(moves[2]).toMatchObject({ ply: 3, cp: -1500, mate: -1, grade: 'blunder', better: expect.stringMatching(/^....$/) })
  // Before this move Black has a mate in one ply, and the finished checkmate is scored the same,
  // -29999 for White. So the move loses nothing.
  expect(moves[3]).toMatchObject({ ply: 4, cp: -1500, mate: -1, grade: 'best', better: null })
  expect(moves[3]!.accuracy).toBeCloseTo(99.9999)
  expect(accuracy.b).toBeGreaterThan(90)
  expect(accuracy.w).toBeLessThan(accuracy.b)
})

test('book moves don’t count for the accuracy', () => {
  const { moves, accuracy } = review('e2e4 e7e5 g1f3')
  expect(moves.map(({ grade }) => grade)).toEqual(['book', 'book', 'book'])
  expect(accuracy).toEqual({ w: 100, b: 100 })
})

test('an illegal move ends the review', () => {
  const { moves, progress } = review('a2a3 e2e4 a7a6')
  // After a2a3 it is Black's turn, so e2e4 is illegal and a7a6 is never reached.
  expect([moves.length, progress]).toEqual([1, [1]])
  expect(review('')).toEqual({ moves: [], accuracy: { w: 100, b: 100 }, progress: [] })
})

test('the odd moves belong to the side that has started', () => {
  // Black gives the queen away, and White takes it.
  const { accuracy } = review('d8d2 e1d2', '3qk3/8/8/8/8/8/8/R3K3 b - - 0 1')
  // Ply 1 is Black's here. Giving the odd plies to White would swap the two results.
  expect(accuracy.b).toBeLessThan(50)
  expect(accuracy.w).toBeGreaterThan(95)
})

test('scores are converted to win probabilities, and mates to a number of moves', () => {
  expect([0, 100, -100, 9000].map((cp) => Math.round(winPercent(cp)))).toEqual([50, 59, 41, 100])
  expect([moveAccuracy(50, 60), moveAccuracy(60, 50), moveAccuracy(100, 0)].map(Math.round)).toEqual([100, 64, 0])
  // Plies are halved and rounded up: 29997 is 3 plies from a mate, so 2 moves. An ordinary score
  // of 1600 is not capped at 1500.
  expect([29999, 29997, -29998, -29996, 1600].map(splitMateScore)).toEqual([
    { cp: 1500, mate: 1 },
    { cp: 1500, mate: 2 },
    { cp: -1500, mate: -1 },
    { cp: -1500, mate: -2 },
    { cp: 1600, mate: null },
  ])
  expect([2, 6, 12, 22, 23].map((loss) => gradeMove(loss, false, true))).toEqual(['best', 'good', 'inaccuracy', 'mistake', 'blunder'])
  // A sacrifice is brilliant only if the third argument is true and the loss is small; a loss of 3
  // is just good.
  expect([gradeMove(1, true, true), gradeMove(1, true, false), gradeMove(3, true, true)]).toEqual(['brilliant', 'best', 'good'])
})

test.each([
  ['a knight that a pawn can take', '4k3/8/3p4/4N3/3P4/8/8/4K3 b - - 0 1', 'e5', true],
  ['a defended knight that a rook can take', '4k3/4r3/8/4N3/3P4/8/8/4K3 b - - 0 1', 'e5', false],
  ['an undefended knight that a rook can take', '4k3/4r3/8/4N3/8/8/8/4K3 b - - 0 1', 'e5', true],
  ['a pawn', '4k3/4r3/8/4P3/8/8/8/4K3 b - - 0 1', 'e5', false],
])('%s: counts as a sacrifice: %s', (_, fen, square, given) => {
  expect(isSacrifice(new Board(fen), squareIndex(square), WHITE)).toBe(given)
})
