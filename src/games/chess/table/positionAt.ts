import { Board } from '../rules/board'
import type { GameLine } from '../rules/gameLine'

/** The board after so many moves of a game, to look at. */
export function positionAt({ start, moves }: GameLine, plies: number): Board {
  const board = new Board(start)
  for (const move of moves.slice(0, plies)) board.make(move)
  return board
}
