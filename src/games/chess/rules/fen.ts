/*
 * Converts between FEN text and the state of a board. Reading fills an array of 128 squares first
 * and then checks the castling letters against it, so the placement has to be read before the
 * rights. Writing takes the same fields from a board. Both directions share one table of castling
 * rights, whose order decides which bit stands for which right.
 */
import { clamp } from '#/lib/clamp'
import type { Board } from './board'
import { BLACK, KING, PIECE_LETTERS, ROOK, WHITE } from './pieces'
import { squareIndex, squareName } from './squares'

interface ReadFen {
  sq: Int8Array
  turn: number
  castle: number
  ep: number
  half: number
  full: number
}

/** Each castling right with its letter and the home squares of king and rook. */
const RIGHTS = [
  { letter: 'K', color: WHITE, king: 4, rook: 7 },
  { letter: 'Q', color: WHITE, king: 4, rook: 0 },
  { letter: 'k', color: BLACK, king: 116, rook: 119 },
  { letter: 'q', color: BLACK, king: 116, rook: 112 },
]

/** @throws 'bad fen' */
export function parseFen(fen: string): ReadFen {
  const [placement, side, rights, ep, half, full] = fen.trim().split(/\s+/)
  if (!placement || !side || !rights || !ep) throw new Error('bad fen')
  const sq = readPlacement(placement)
  // The index in the table is the bit, so K is 1, Q is 2, k is 4 and q is 8. A letter counts only
  // while king and rook stand at home: "KQ" without a rook on a1 gives 1.
  const castle = RIGHTS.reduce((mask, { letter, color, king, rook }, bit) => {
    const atHome = sq[king] === (color | KING) && sq[rook] === (color | ROOK)
    return rights.includes(letter) && atHome ? mask | (1 << bit) : mask
  }, 0)
  // A "-" for en passant becomes -1, and missing counters become 0 and 1.
  return {
    sq,
    turn: side === 'b' ? BLACK : WHITE,
    castle,
    ep: squareIndex(ep),
    half: readCount(half, 0),
    full: readCount(full, 1),
  }
}

/** Limits a counter to a range that the board can handle. */
const readCount = (text: string | undefined, least: number): number => clamp(Math.floor(Number(text)) || 0, least, 9999)

function readPlacement(placement: string): Int8Array {
  const sq = new Int8Array(128)
  let rank = 7
  let file = 0
  for (const sign of placement) {
    if (sign === '/') {
      rank--
      file = 0
    } else if (sign >= '1' && sign <= '8') {
      file += Number(sign)
    } else {
      const type = PIECE_LETTERS.indexOf(sign.toLowerCase())
      // An unknown letter has index -1. The bounds keep a ninth piece of a rank out of the
      // off-board indexes.
      if (type < 1 || rank < 0 || file > 7) throw new Error('bad fen')
      sq[rank * 16 + file] = type | (sign === sign.toLowerCase() ? BLACK : WHITE)
      file++
    }
  }
  return sq
}

export function writePlacement(board: Board): string {
  const ranks: string[] = []
  for (let rank = 7; rank >= 0; rank--) {
    let text = ''
    let empty = 0
    for (let file = 0; file < 8; file++) {
      const piece = board.pieceAt(rank * 16 + file)
      if (!piece) {
        empty++
        continue
      }
      // A count of 0 is left out, so a king on e1 alone in its rank gives "4K3".
      text += (empty || '') + (piece.c === 'w' ? piece.k.toUpperCase() : piece.k)
      empty = 0
    }
    ranks.push(text + (empty || ''))
  }
  return ranks.join('/')
}

export function writeFen(board: Board): string {
  const rights = RIGHTS.filter((_, bit) => board.castle & (1 << bit)).map(({ letter }) => letter)
  return [
    writePlacement(board),
    board.turn === WHITE ? 'w' : 'b',
    rights.join('') || '-',
    board.ep < 0 ? '-' : squareName(board.ep),
    board.half,
    board.full,
  ].join(' ')
}
