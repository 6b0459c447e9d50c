import { useEffect, useEffectEvent } from 'react'
import { useServerDay } from '#/core/clock/useNow'
import { useLoad } from '#/core/net/useLoad'
import { useHasSession } from '#/core/session/tokens'
import { useGameHistory } from '#/games/platform/historyStore'
import { syncMonths, syncRanking } from '../competitionApi'
import type { RankPeriod } from '../rankingBoard'
import { ownStanding } from './ownStanding'
import { usePrizeTable } from './prizes'
import { useBoardRows, useHasPassed, useMonthChampions, useServerBoard } from './useBoards'

/** Keeps a visible leaderboard up to date: loads it at once, at the end of a day or period, and when the network or the user returns. */
function useFreshBoard(game: string, period: RankPeriod, today: number) {
  const hasAccount = useHasSession()
  const board = useServerBoard(game, period)
  const isOver = useHasPassed(board?.endsAt)
  const { failed, reload } = useLoad(hasAccount && (() => syncRanking(game, period)), [game, period, today], { refreshes: true })
  const readNext = useEffectEvent(reload)
  useEffect(() => {
    if (isOver) void readNext()
  }, [isOver])
  useLoad(hasAccount && (() => syncMonths(game)), [game])

  const waits = hasAccount && !board
  return { board, state: !waits ? 'ready' : failed ? 'failed' : 'loading', retry: reload } as const
}

/** Everything that a game's leaderboard shows for a period. */
export function useRanking(game: string, period: RankPeriod) {
  const today = useServerDay()
  const { board, state, retry } = useFreshBoard(game, period, today)
  const rows = useBoardRows(game, period, today)
  const history = useGameHistory()
  return {
    state,
    retry,
    rows,
    endsAt: board?.endsAt ?? null,
    champions: useMonthChampions(game, today),
    prizes: usePrizeTable(game, period),
    own: ownStanding({ game, period, today, rows, me: board?.me, history }),
  }
}
