import { Board } from '../rules/board'
import type { GameLine } from '../rules/gameLine'

/** A copy of the board after this number of plies. */
export function positionAt({ start, moves }: GameLine, plies: number): Board {
  const board = new Board(start)
  for (const move of moves.slice(0, plies)) board.make(move)
  return board
}
