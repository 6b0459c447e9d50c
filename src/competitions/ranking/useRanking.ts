import { useEffect, useEffectEvent } from 'react'
import { useServerDay } from '#/core/clock/useNow'
import { useLoad } from '#/core/net/reading/useLoad'
import { syncMonths, syncRanking } from '../competitionApi'
import type { RankPeriod } from '../rankingBoard'
import { ownStanding } from './ownStanding'
import { usePrizeTable } from './prizes'
import { useBoard, useHasPassed, useMonthChampions } from './useBoards'

/**
 * Everything that a game's leaderboard shows for a period. Loads it at once, at the end of a day or period, and when the network or the user
 * returns.
 */
export function useRanking(game: string, period: RankPeriod) {
  const today = useServerDay()
  const board = useBoard(game, period)
  const { failed, reload } = useLoad(() => syncRanking(game, period), [game, period, today], { refreshes: true })
  const isOver = useHasPassed(board?.endsAt)
  const readNext = useEffectEvent(reload)
  useEffect(() => {
    if (isOver) void readNext()
  }, [isOver])
  useLoad(() => syncMonths(game), [game])
  return {
    state: board ? 'ready' : failed ? 'failed' : 'loading',
    retry: reload,
    rows: board?.rows ?? [],
    endsAt: board?.endsAt ?? null,
    champions: useMonthChampions(game, today),
    prizes: usePrizeTable(game, period),
    own: board?.rows.length ? ownStanding(board) : null,
  } as const
}
