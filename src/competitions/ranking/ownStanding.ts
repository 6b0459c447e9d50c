import type { RankingBoard } from '../rankingBoard'
import { type RankMove, rankMove } from './rankMove'

export interface OwnStanding {
  /** Null if the server doesn't send it. It can't be counted, because the server's list may end long before the user. */
  rank: number | null
  wins: number
  move: RankMove | null
  /** Wins needed to pass the next person, and the resulting rank. Null: nobody is ahead. */
  next: { wins: number; rank: number } | null
}

/** The user's own place on a leaderboard. */
export function ownStanding({ rows, me: { rank, wins, prev } }: Pick<RankingBoard, 'rows' | 'me'>): OwnStanding {
  const ahead = rows.filter((row) => row.wins > wins)
  function nextGoal(): OwnStanding['next'] {
    const last = ahead.at(-1)
    // Among players with the same number of wins, one more win is enough.
    if (rank !== null && rank > ahead.length + 1 && rank <= rows.length) return { wins: 1, rank: ahead.length + 1 }
    return last ? { wins: last.wins - wins + 1, rank: ahead.length } : null
  }
  return { rank, wins, move: wins > 0 && rank !== null ? rankMove(rank, prev) : null, next: nextGoal() }
}
