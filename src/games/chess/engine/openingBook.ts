/*
 * Matches the moves of a game against a fixed table of opening lines and draws a continuation by
 * weight. The table is split into move arrays once, when the module loads, and is only read
 * afterwards, so calls don't affect each other. The lookup counts the next moves, and the draw
 * uses those counts as weights. `reviewGame` uses the lookup alone, to tell whether a played move
 * is a book move.
 */
import { pickWeighted } from './pickWeighted'

/** Lines from the standard starting position. A move that occurs in more of them is played more often. */
const OPENING_BOOK: readonly string[][] = [
  'e2e4 e7e5 g1f3 b8c6 f1b5 a7a6 b5a4 g8f6 e1g1 f8e7 f1e1 b7b5 a4b3 d7d6',
  'e2e4 e7e5 g1f3 b8c6 f1b5 g8f6 e1g1 f6e4 d2d4 e4d6',
  'e2e4 e7e5 g1f3 b8c6 f1b5 a7a6 b5c6 d7c6 e1g1 f7f6',
  'e2e4 e7e5 g1f3 b8c6 f1c4 f8c5 c2c3 g8f6 d2d3 d7d6 e1g1 e8g8',
  'e2e4 e7e5 g1f3 b8c6 f1c4 f8c5 e1g1 g8f6 d2d3 d7d6',
  'e2e4 e7e5 g1f3 b8c6 f1c4 g8f6 d2d3 f8e7 e1g1 e8g8',
  'e2e4 e7e5 g1f3 b8c6 f1c4 g8f6 f3g5 d7d5 e4d5 c6a5',
  'e2e4 e7e5 g1f3 b8c6 d2d4 e5d4 f3d4 g8f6 d4c6 b7c6',
  'e2e4 e7e5 g1f3 b8c6 d2d4 e5d4 f3d4 f8c5 d4b3 c5b6',
  'e2e4 e7e5 g1f3 g8f6 f3e5 d7d6 e5f3 f6e4 d2d4 d6d5',
  'e2e4 e7e5 g1f3 d7d6 d2d4 g8f6 b1c3 b8d7',
  'e2e4 e7e5 b1c3 g8f6 f2f4 d7d5 f4e5 f6e4',
  'e2e4 e7e5 f2f4 e5f4 g1f3 g7g5 h2h4 g5g4',
  'e2e4 c7c5 g1f3 d7d6 d2d4 c5d4 f3d4 g8f6 b1c3 a7a6 c1e3 e7e5',
  'e2e4 c7c5 g1f3 d7d6 d2d4 c5d4 f3d4 g8f6 b1c3 g7g6 c1e3 f8g7',
  'e2e4 c7c5 g1f3 b8c6 d2d4 c5d4 f3d4 g8f6 b1c3 e7e5 d4b5 d7d6',
  'e2e4 c7c5 g1f3 e7e6 d2d4 c5d4 f3d4 a7a6 f1d3 g8f6',
  'e2e4 c7c5 g1f3 b8c6 f1b5 g7g6 e1g1 f8g7',
  'e2e4 c7c5 b1c3 b8c6 g2g3 g7g6 f1g2 f8g7 d2d3 d7d6',
  'e2e4 c7c5 c2c3 g8f6 e4e5 f6d5 d2d4 c5d4',
  'e2e4 e7e6 d2d4 d7d5 b1c3 g8f6 c1g5 f8e7 e4e5 f6d7',
  'e2e4 e7e6 d2d4 d7d5 b1c3 f8b4 e4e5 c7c5 a2a3 b4c3',
  'e2e4 e7e6 d2d4 d7d5 e4e5 c7c5 c2c3 b8c6 g1f3 d8b6',
  'e2e4 c7c6 d2d4 d7d5 b1c3 d5e4 c3e4 c8f5 e4g3 f5g6',
  'e2e4 c7c6 d2d4 d7d5 e4e5 c8f5 g1f3 e7e6 f1e2 c6c5',
  'e2e4 d7d5 e4d5 d8d5 b1c3 d5a5 d2d4 g8f6 g1f3 c8f5',
  'e2e4 g8f6 e4e5 f6d5 d2d4 d7d6 g1f3 c8g4',
  'e2e4 d7d6 d2d4 g8f6 b1c3 g7g6 g1f3 f8g7 f1e2 e8g8',
  'e2e4 g7g6 d2d4 f8g7 b1c3 d7d6',
  'd2d4 d7d5 c2c4 e7e6 b1c3 g8f6 c1g5 f8e7 e2e3 e8g8 g1f3 b8d7',
  'd2d4 d7d5 c2c4 e7e6 g1f3 g8f6 g2g3 f8e7 f1g2 e8g8',
  'd2d4 d7d5 c2c4 c7c6 g1f3 g8f6 b1c3 d5c4 a2a4 c8f5',
  'd2d4 d7d5 c2c4 c7c6 b1c3 g8f6 e2e3 e7e6 g1f3 b8d7',
  'd2d4 d7d5 c2c4 d5c4 g1f3 g8f6 e2e3 e7e6 f1c4 c7c5',
  'd2d4 g8f6 c2c4 g7g6 b1c3 f8g7 e2e4 d7d6 g1f3 e8g8 f1e2 e7e5',
  'd2d4 g8f6 c2c4 e7e6 b1c3 f8b4 e2e3 e8g8 f1d3 d7d5',
  'd2d4 g8f6 c2c4 e7e6 b1c3 f8b4 d1c2 e8g8 a2a3 b4c3',
  'd2d4 g8f6 c2c4 e7e6 g1f3 b7b6 g2g3 c8b7 f1g2 f8e7',
  'd2d4 g8f6 c2c4 g7g6 b1c3 d7d5 c4d5 f6d5 e2e4 d5c3 b2c3 f8g7',
  'd2d4 g8f6 c2c4 c7c5 d4d5 e7e6 b1c3 e6d5 c4d5 d7d6',
  'd2d4 d7d5 g1f3 g8f6 c1f4 e7e6 e2e3 c7c5 c2c3 b8c6',
  'd2d4 g8f6 c1f4 d7d5 e2e3 e7e6 g1f3 f8d6',
  'd2d4 f7f5 g2g3 g8f6 f1g2 g7g6 g1f3 f8g7',
  'c2c4 e7e5 b1c3 g8f6 g1f3 b8c6 g2g3 d7d5 c4d5 f6d5',
  'c2c4 g8f6 b1c3 e7e6 e2e4 d7d5 e4e5 f6e4',
  'c2c4 c7c5 g1f3 g8f6 b1c3 b8c6 g2g3 g7g6',
  'g1f3 d7d5 g2g3 g8f6 f1g2 e7e6 e1g1 f8e7 d2d3 e8g8',
  'g1f3 g8f6 c2c4 g7g6 b1c3 f8g7 e2e4 d7d6',
].map((line) => line.split(' '))

/**
 * A candidate starts with a count of 1 that only grows, so its weight in the draw is never zero.
 */
interface BookMove {
  /**
   * Compared as plain text, so callers must use the table's spelling, where castling is the king's
   * move, such as e1g1.
   */
  uci: string
  /** Number of lines that continue with it. */
  lines: number
}

/** The book's next moves, in the order of its lines. */
export function bookNext(moves: readonly string[]): BookMove[] {
  const next: BookMove[] = []
  for (const line of OPENING_BOOK) {
    const uci = line[moves.length]
    // An undefined move means that the line has already ended. The whole prefix must match, so a
    // position reached by another move order isn't recognized. Before the first move nothing can
    // differ, and each line adds its opening move.
    if (uci === undefined || moves.some((move, i) => move !== line[i])) continue
    const known = next.find((candidate) => candidate.uci === uci)
    // After e2e4 e7e5 g1f3, the result is b8c6 with 9 lines, then g8f6 and d7d6 with 1 each.
    if (known) known.lines++
    else next.push({ uci, lines: 1 })
  }
  return next
}

/** Returns null at the end of the book, without calling `random`. */
export function pickBookMove(moves: readonly string[], random: () => number): string | null {
  const next = bookNext(moves)
  // `pickWeighted` can't handle an empty list. With the weights 9, 1 and 1, a random value of 0.85
  // becomes 9.35 of 11, which passes the first move and selects the second.
  return next.length === 0 ? null : pickWeighted(next, ({ lines }) => lines, random).uci
}
