import type { TextKey } from '#/core/i18n/translate'
import type { ReviewGrade } from '../engine/gradeMove'
import type { Review } from '../engine/reviewGame'
import type { PieceLetter } from '../rules/pieces'
import type { VerdictReason } from '../rules/verdict'

/** Why a game has ended: by the rules, or for a reason from the server. */
export type ChessEndReason = VerdictReason | 'resign' | 'agreed' | 'flag' | 'flag_material' | 'timeout' | 'aborted'

export const REASON_KEYS: Record<ChessEndReason, TextKey> = {
  checkmate: 'chess.reason.checkmate',
  stalemate: 'chess.reason.stalemate',
  material: 'chess.reason.material',
  fifty: 'chess.reason.fifty',
  repetition: 'chess.reason.repetition',
  resign: 'chess.reason.resign',
  agreed: 'chess.reason.agreed',
  flag: 'chess.reason.flag',
  flag_material: 'chess.reason.flag_material',
  timeout: 'chess.reason.timeout',
  aborted: 'chess.reason.aborted',
}

/** `void` is a cancelled game, and `over` one whose result isn't known. The last two are for spectators. */
export type ChessOutcome = 'win' | 'lose' | 'draw' | 'void' | 'over' | 'whiteWon' | 'blackWon'

export const RESULT_KEYS: Record<ChessOutcome, TextKey> = {
  win: 'chess.result.win',
  lose: 'chess.result.lose',
  draw: 'chess.result.draw',
  void: 'chess.result.void',
  over: 'chess.result.over',
  whiteWon: 'chess.result.whiteWon',
  blackWon: 'chess.result.blackWon',
}

export const GRADE_KEYS: Record<ReviewGrade, TextKey> = {
  brilliant: 'chess.grade.brilliant',
  best: 'chess.grade.best',
  good: 'chess.grade.good',
  inaccuracy: 'chess.grade.inaccuracy',
  mistake: 'chess.grade.mistake',
  blunder: 'chess.grade.blunder',
  book: 'chess.grade.book',
}

/** Symbols for the grades, partly from chess notation. */
export const GRADE_MARKS: Record<ReviewGrade, string> = {
  brilliant: '!!',
  best: '★',
  good: '✓',
  inaccuracy: '?!',
  mistake: '?',
  blunder: '??',
  book: '📖',
}

export const gradeColor = (grade: ReviewGrade): string => `var(--ch-grade-${grade})`

/** Finished reviews by game, so that each runs only once per app start. */
export const reviewCache = new Map<string, Review>()
export const reviewKey = (start: string, moves: readonly string[]): string => `${start}|${moves.join(' ')}`

/** In the order of the promotion picker. */
export const PROMOTION_CHOICES = ['q', 'n', 'r', 'b'] as const
export type PromotionChoice = (typeof PROMOTION_CHOICES)[number]

/** Labels of the picker's buttons. */
export const PROMOTION_KEYS: Record<PromotionChoice, TextKey> = {
  q: 'chess.piece.q',
  n: 'chess.piece.n',
  r: 'chess.piece.r',
  b: 'chess.piece.b',
}

export const PIECE_POINTS: Record<PieceLetter, number> = { p: 1, n: 3, b: 3, r: 5, q: 9, k: 0 }

/** The pieces of one side at the start, without the king. */
export const PIECE_FULL_SET = { q: 1, r: 2, b: 2, n: 2, p: 8 } as const
