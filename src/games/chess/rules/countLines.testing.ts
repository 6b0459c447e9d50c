import type { Board } from './board'

const lists = Array.from({ length: 8 }, () => new Int32Array(256))

/** How many legal lines of so many plies lead on: published counts prove the rules, and time them. */
export function countLines(board: Board, plies: number): number {
  const list = lists[plies]!
  const end = board.gen(list)
  let lines = 0
  for (let i = 0; i < end; i++) {
    if (!board.make(list[i]!)) continue
    lines += plies === 1 ? 1 : countLines(board, plies - 1)
    board.unmake()
  }
  return lines
}
