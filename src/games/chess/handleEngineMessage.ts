/*
 * Carries out one request on the searcher and posts the outcome under the request's own id. A
 * review goes through the whole game and reports progress on the way; a move or a hint first
 * replays the moves from the start to get the current board.
 */
import { chooseEngineMove } from './chooseEngineMove'
import type { EngineReply, EngineRequest } from './engineMessages'
import { GameLine } from './gameLine'
import { reviewGame } from './reviewGame'
import type { Searcher } from './searcher'

/** Answers with one reply; a review tells of its progress before. */
export function handleEngineMessage(searcher: Searcher, request: EngineRequest, post: (reply: EngineReply) => void): void {
  const { id, kind, start, moves } = request
  if (kind === 'review') {
    const review = reviewGame(searcher, request, (done) => post({ id, kind: 'progress', done, total: moves.length }))
    post({ id, kind, ...review })
    return
  }
  const { board } = new GameLine(start, moves)
  // Move 0 stands for no move and becomes an empty string, so board.uci never gets it.
  const uci = (move: number) => (move === 0 ? '' : board.uci(move))
  if (kind === 'move') {
    const { move, score, book } = chooseEngineMove(searcher, board, request.level, moves)
    post({ id, kind, uci: uci(move), score, book })
  } else {
    const { move, score } = searcher.search(board, { ms: request.ms })
    post({ id, kind: 'hint', uci: uci(move), score })
  }
}
