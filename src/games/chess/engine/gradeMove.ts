import { clamp } from '#/lib/clamp'
import type { Board } from '../rules/board'
import { BLACK, PAWN, WHITE } from '../rules/pieces'
import { MATE_BOUND, MATE_SCORE } from './searcher'

export type ReviewGrade = 'book' | 'brilliant' | 'best' | 'good' | 'inaccuracy' | 'mistake' | 'blunder'

const MAX_CP = 1500

/** Converts centipawns to a win probability from 0 to 100. */
export function winPercent(cp: number): number {
  const clamped = clamp(cp, -MAX_CP, MAX_CP)
  return 50 + 50 * (2 / (1 + Math.exp(-0.00368208 * clamped)) - 1)
}

/** From 0 to 100, depending on how much win probability the move has lost. */
export function moveAccuracy(before: number, after: number): number {
  const accuracy = 103.1668 * Math.exp(-0.04354 * Math.max(0, before - after)) - 3.1669
  return clamp(accuracy, 0, 100)
}

/** Splits a search score into centipawns and, if it stands for a mate, the number of moves to it. */
export function splitMateScore(score: number): { cp: number; mate: number | null } {
  if (Math.abs(score) <= MATE_BOUND) return { cp: score, mate: null }
  const sign = Math.sign(score)
  return { cp: sign * MAX_CP, mate: sign * Math.max(1, Math.ceil((MATE_SCORE - Math.abs(score)) / 2)) }
}

/** Converts a score between the side to move and White's perspective, in both directions. */
export const whiteView = (score: number, turn: number): number => (turn === WHITE ? score : 0 - score)

/** Whether the piece that has just moved to the square can be captured for less than its value. */
export function isSacrifice(board: Board, square: number, mover: number): boolean {
  const enemy = mover ^ BLACK
  if ((board.sq[square]! & 7) === PAWN || !board.attacked(square, enemy)) return false
  const ahead = mover === WHITE ? square + 16 : square - 16
  const byPawn = board.sq[ahead - 1] === (enemy | PAWN) || board.sq[ahead + 1] === (enemy | PAWN)
  return byPawn || !board.attacked(square, mover)
}

/** Grades a move by the win probability that it has lost, in percentage points. */
export function gradeMove(loss: number, sacrifice: boolean, best: boolean): Exclude<ReviewGrade, 'book'> {
  if (loss <= 2) return sacrifice && best ? 'brilliant' : 'best'
  if (loss <= 6) return 'good'
  if (loss <= 12) return 'inaccuracy'
  return loss <= 22 ? 'mistake' : 'blunder'
}
