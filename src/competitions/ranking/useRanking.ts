import { useEffect, useState } from 'react'
import { useTokenStore } from '#/core/net/tokens'
import { useServerDay } from '#/core/net/useNow'
import { whenBack } from '#/core/net/whenBack'
import { useGameHistory } from '#/games/platform/historyStore'
import { syncMonths, syncRanking } from '../competitionApi'
import type { RankPeriod } from '../rankingBoard'
import { ownStanding } from './ownStanding'
import { usePrizeTable } from './prizes'
import { useBoardRows, useHasPassed, useMonthChampions, useServerBoard } from './useBoards'

/** Keeps a visible leaderboard up to date: loads it at once, at the end of a day or period, and when the network or the user returns. */
function useFreshBoard(game: string, period: RankPeriod, today: number) {
  const visit = useTokenStore(({ has, visit }) => (has ? visit : null))
  const board = useServerBoard(game, period)
  const isOver = useHasPassed(board?.endsAt)
  const wanted = `${game}:${period}`
  const [missed, setMissed] = useState<string | null>(null)

  async function read(): Promise<void> {
    setMissed(null)
    if (!(await syncRanking(game, period))) setMissed(wanted)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever of these changes makes the board an old one
  useEffect(() => {
    if (visit === null) return
    void read()
    return whenBack(read)
  }, [visit, wanted, today])
  // biome-ignore lint/correctness/useExhaustiveDependencies: only its end asks for the next one
  useEffect(() => {
    if (isOver) void read()
  }, [isOver])
  useEffect(() => {
    if (visit !== null) void syncMonths(game)
  }, [visit, game])

  const waits = visit !== null && !board
  return { board, state: !waits ? 'ready' : missed === wanted ? 'failed' : 'loading', retry: read } as const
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
