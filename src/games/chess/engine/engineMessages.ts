import type { Review, ReviewedGame } from './reviewGame'

/** What the screens ask of the engine, and the worker's answers. Each pair shares an id. */
export interface EngineQuestions {
  move: { start: string; moves: readonly string[]; level: number }
  hint: { start: string; moves: readonly string[]; ms: number }
  review: ReviewedGame
}

export interface EngineAnswers {
  /** `uci` is empty when there is no move. */
  move: { uci: string; score: number; book: boolean }
  hint: { uci: string; score: number }
  review: Review
}

export type EngineKind = keyof EngineQuestions

export type EngineRequest =
  | { [Kind in EngineKind]: { id: number; kind: Kind } & EngineQuestions[Kind] }[EngineKind]
  /** Nobody waits for the review any more. */
  | { id: number; kind: 'drop' }

export type EngineReply =
  | { [Kind in EngineKind]: { id: number; kind: Kind } & EngineAnswers[Kind] }[EngineKind]
  | { id: number; kind: 'progress'; done: number; total: number }
  /** The start is no position of a game, or the review was dropped. */
  | { id: number; kind: 'refused' }
