import type { Review, ReviewedGame } from './reviewGame'

/** Requests of the screens and responses of the worker. Both have the same id. */
export interface EngineQuestions {
  move: { start: string; moves: readonly string[]; level: number }
  hint: { start: string; moves: readonly string[]; ms: number }
  review: ReviewedGame
}

export interface EngineAnswers {
  /** `uci` is empty if there is no move. */
  move: { uci: string; score: number; book: boolean }
  hint: { uci: string; score: number }
  review: Review
}

export type EngineKind = keyof EngineQuestions

export type EngineRequest =
  | { [Kind in EngineKind]: { id: number; kind: Kind } & EngineQuestions[Kind] }[EngineKind]
  /** Cancels the current review. */
  | { id: number; kind: 'drop' }

export type EngineReply =
  | { [Kind in EngineKind]: { id: number; kind: Kind } & EngineAnswers[Kind] }[EngineKind]
  | { id: number; kind: 'progress'; done: number; total: number }
  /** The starting position is invalid, or the review was cancelled. */
  | { id: number; kind: 'refused' }
