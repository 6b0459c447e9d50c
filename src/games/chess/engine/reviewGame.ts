import { Board } from '../rules/board'
import { moveTo } from '../rules/moveWord'
import { WHITE } from '../rules/pieces'
import { gradeMove, isSacrifice, moveAccuracy, type ReviewGrade, splitMateScore, whiteView, winPercent } from './gradeMove'
import { bookNext } from './openingBook'
import { MATE_SCORE, type Searcher } from './searcher'

export interface ReviewEntry {
  /** Starts at 1. */
  ply: number
  /** Score after the move, from White's perspective, in centipawns. */
  cp: number
  /** Number of moves until White mates; negative for Black. */
  mate: number | null
  grade: ReviewGrade
  /** The move that the engine prefers, unless it was played. */
  better: string | null
  /** 0 to 100. */
  accuracy: number
}

export interface Review {
  moves: ReviewEntry[]
  /** 0 to 100 for each side. */
  accuracy: { w: number; b: number }
}

export interface ReviewedGame {
  start: string
  moves: readonly string[]
  /** Time per position. */
  ms: number
}

/**
 * Reviews a game move by move, up to the first illegal one. Yields the number of reviewed moves after each, so that other requests can use
 * the searcher in between.
 */
export function* reviewGame(searcher: Searcher, { start, moves, ms }: ReviewedGame): Generator<number, Review, void> {
  const board = new Board(start)
  const first = board.turn
  const entries: ReviewEntry[] = []
  let before = evaluatePosition(searcher, board, ms)
  for (const [i, uci] of moves.entries()) {
    const move = board.parseUci(uci)
    if (move === 0) break
    const mover = board.turn
    const better = before.best === 0 || before.best === move ? null : board.uci(before.best)
    board.make(move)
    const after = evaluatePosition(searcher, board, ms)
    const winBefore = winChance(before.score, mover)
    const winAfter = winChance(after.score, mover)
    const known = bookNext(moves.slice(0, i)).some((next) => next.uci === uci)
    const sacrifice = isSacrifice(board, moveTo(move), mover)
    entries.push({
      ply: i + 1,
      ...splitMateScore(after.score),
      grade: known ? 'book' : gradeMove(winBefore - winAfter, sacrifice, better === null && winAfter >= 50),
      better,
      accuracy: moveAccuracy(winBefore, winAfter),
    })
    before = after
    yield i + 1
  }
  const firsts = meanAccuracy(entries.filter(({ ply }) => ply % 2 === 1))
  const seconds = meanAccuracy(entries.filter(({ ply }) => ply % 2 === 0))
  return { moves: entries, accuracy: first === WHITE ? { w: firsts, b: seconds } : { w: seconds, b: firsts } }
}

/** The engine's move (0 if the game is over), and the score from White's perspective. */
function evaluatePosition(searcher: Searcher, board: Board, ms: number): { best: number; score: number } {
  const verdict = board.verdict()
  if (verdict.over) return { best: 0, score: verdict.reason === 'checkmate' ? whiteView(1 - MATE_SCORE, board.turn) : 0 }
  const { move, score } = searcher.search(board, { ms })
  return { best: move, score: whiteView(score, board.turn) }
}

const winChance = (score: number, mover: number): number => winPercent(whiteView(splitMateScore(score).cp, mover))

/** Book moves don't count. */
function meanAccuracy(entries: readonly ReviewEntry[]): number {
  const nonBookMoves = entries.filter(({ grade }) => grade !== 'book')
  if (nonBookMoves.length === 0) return 100
  return Math.round((nonBookMoves.reduce((sum, { accuracy }) => sum + accuracy, 0) / nonBookMoves.length) * 10) / 10
}
