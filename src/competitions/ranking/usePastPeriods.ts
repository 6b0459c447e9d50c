import { useEffect } from 'react'
import { useTokenStore } from '#/core/net/tokens'
import { useToday } from '#/core/net/useNow'
import { useGameHistory } from '#/games/platform/historyStore'
import { refreshGameHistory } from '#/games/platform/hub/refreshHub'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { syncAwards, syncMonths, syncRanking } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import { type PastPeriod, pastPeriods } from './pastPeriods'
import type { EndingPeriod } from './periods'
import { usePrizeTable } from './prizes'
import { simulatedBoard } from './simulatedBoards'

const NOTHING: never[] = []

/** The past of a game's weeks or months, and down to which rank they pay. */
export function usePastPeriods(game: string, period: EndingPeriod): { periods: PastPeriod[]; paidTo: number } {
  const now = useToday()
  const hasAccount = useTokenStore(({ has }) => has)
  const awards = useCompetitions((all) => all.awards)
  const months = useCompetitions((all) => all.months[game])
  const house = useSamplePeople(!hasAccount)
  const history = useGameHistory()
  const prizes = usePrizeTable(game, period)

  useEffect(() => {
    if (!hasAccount) return
    void syncAwards()
    void refreshGameHistory()
  }, [hasAccount])
  useEffect(() => {
    if (!hasAccount) return
    void syncMonths(game)
    void syncRanking(game, period)
  }, [hasAccount, game, period])

  const boardOf = (key: string) =>
    hasAccount ? (months?.find((month) => month.key === key)?.podium ?? NOTHING) : simulatedBoard(house, game, period, key)
  const judge = hasAccount ? { awards: awards ?? NOTHING } : { prizes }
  return { periods: pastPeriods({ game, period, now, history, boardOf, judge }), paidTo: prizes.paidTo }
}
