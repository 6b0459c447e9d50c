import type { Board } from './board'

const lists = Array.from({ length: 8 }, () => new Int32Array(256))

/**
 * Counts the legal move sequences of this length (perft). Compared with published numbers, this proves the rules correct, and it measures
 * their speed.
 */
export function perft(board: Board, plies: number): number {
  const list = lists[plies]!
  const end = board.gen(list)
  let lines = 0
  for (let i = 0; i < end; i++) {
    if (!board.make(list[i]!)) continue
    lines += plies === 1 ? 1 : perft(board, plies - 1)
    board.unmake()
  }
  return lines
}
