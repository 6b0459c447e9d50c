import type { Taken, Takes } from '../fields'
import type { Operation, Turn } from './rules'

/** An action of a player, with its fields. */
export interface Act<Board> {
  takes: Takes
  /** `null`: not allowed now. */
  run: (board: Board, data: Record<string, unknown>, deed: Operation) => Turn<Board> | null
}

/** `defineAct({ pawn: 'number' }, (board, { pawn }) => …)` */
export const defineAct = <Board, const T extends Takes>(
  takes: T,
  run: (board: Board, data: Taken<T>, deed: Operation) => Turn<Board> | null,
): Act<Board> => ({ takes, run: run as Act<Board>['run'] })
