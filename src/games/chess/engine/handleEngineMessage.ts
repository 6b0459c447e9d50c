import { Board } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { BLACK, KING, WHITE } from '../rules/pieces'
import { chooseEngineMove } from './chooseEngineMove'
import type { EngineReply, EngineRequest } from './engineMessages'
import { reviewGame } from './reviewGame'
import type { Searcher } from './searcher'

/** Id of the current review. A new review replaces it. */
let awaited: number | null = null

/** Posts one response per request. A review also reports its progress, and lets other requests run between two moves. */
export function handleEngineMessage(searcher: Searcher, request: EngineRequest, post: (reply: EngineReply) => void): void {
  if (request.kind === 'drop') {
    awaited = null
    return
  }
  const { id, kind, start, moves } = request
  if (!isPosition(start)) {
    post({ id, kind: 'refused' })
    return
  }
  if (kind === 'review') {
    awaited = id
    const review = reviewGame(searcher, request)
    const reviewNextMove = () => {
      if (awaited !== id) return post({ id, kind: 'refused' })
      const { done, value } = review.next()
      if (done) {
        post({ id, kind, ...value })
      } else {
        post({ id, kind: 'progress', done: value, total: moves.length })
        setTimeout(reviewNextMove)
      }
    }
    reviewNextMove()
    return
  }
  const { board } = new GameLine(start, moves)
  const toUci = (move: number) => (move === 0 ? '' : board.uci(move))
  if (kind === 'move') {
    const { move, score, book } = chooseEngineMove(searcher, board, request.level, moves)
    post({ id, kind, uci: toUci(move), score, book })
  } else {
    const { move, score } = searcher.search(board, { ms: request.ms })
    post({ id, kind: 'hint', uci: toUci(move), score })
  }
}

/** The search needs exactly one king per side, and the side to move must not be able to capture one. */
function isPosition(fen: string): boolean {
  try {
    const board = new Board(fen)
    return board.counts[WHITE | KING] === 1 && board.counts[BLACK | KING] === 1 && !board.inCheck(board.turn ^ BLACK)
  } catch {
    return false
  }
}
