import type { GameHistoryRow } from '#/games/platform/hub/hubStore'
import type { RankingBoard, RankPeriod, RankStanding } from '../rankingBoard'
import { periodKey, samePeriod } from './periods'
import { type RankMove, rankMove } from './rankMove'
import { boardBeforeToday, rankOf } from './simulatedBoards'

export interface OwnStanding {
  /** Null if the server doesn't send it. It can't be counted, because the server's list may end long before the user. */
  rank: number | null
  wins: number
  move: RankMove | null
  /** Wins needed to pass the next person, and the resulting rank. Null: nobody is ahead. */
  next: { wins: number; rank: number } | null
}

interface Given {
  game: string
  period: RankPeriod
  /** The start of the server's day. */
  today: number
  rows: readonly RankStanding[]
  /** The server's data about the user. Without it, the matches on this phone count. */
  me: RankingBoard['me'] | undefined
  history: readonly GameHistoryRow[]
}

/** The user's own place on a leaderboard. */
export function ownStanding({ game, period, today, rows, me, history }: Given): OwnStanding {
  const won = history.filter((one) => one.game === game && one.outcome === 'win' && samePeriod(period, one.at, today))
  const wins = me ? me.wins : won.length
  const ahead = rows.filter((row) => row.wins > wins)
  const rank = me ? me.rank : ahead.length + 1

  function previousRank(): number | null | undefined {
    if (me) return me.prev
    const earlier = won.filter(({ at }) => at < today).length
    return earlier > 0 ? rankOf(earlier, boardBeforeToday(rows, game, periodKey(period, today))) : null
  }
  function nextGoal(): OwnStanding['next'] {
    const last = ahead.at(-1)
    // Among players with the same number of wins, one more win is enough.
    if (rank !== null && rank > ahead.length + 1 && rank <= rows.length) return { wins: 1, rank: ahead.length + 1 }
    return last ? { wins: last.wins - wins + 1, rank: ahead.length } : null
  }
  return { rank, wins, move: wins > 0 && rank !== null ? rankMove(rank, previousRank()) : null, next: nextGoal() }
}
