import { useHasSession } from '#/core/net/tokens'
import { useLoad } from '#/core/net/useLoad'
import { useServerDay } from '#/core/net/useNow'
import { useGameHistory } from '#/games/platform/historyStore'
import { refreshGameHistory } from '#/games/platform/hub/refreshHub'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { syncAwards, syncMonths, syncRanking } from '../competitionApi'
import { useCompetitions } from '../competitionsStore'
import type { PrizeTable } from '../rankingBoard'
import { type PastPeriod, pastPeriods } from './pastPeriods'
import type { EndingPeriod } from './periods'
import { usePrizeTable } from './prizes'
import { simulatedBoard } from './simulatedBoards'

const NOTHING: never[] = []

interface Past {
  /** Empty until the user's prizes have loaded. Without them, every period would look unpaid. */
  periods: PastPeriod[]
  prizes: PrizeTable
  /** Whether the server's data is still loading or failed to load. */
  unread: false | 'waiting' | 'lost'
  retry: () => Promise<void>
}

/** A game's past weeks or months. */
export function usePastPeriods(game: string, period: EndingPeriod): Past {
  const now = useServerDay()
  const hasAccount = useHasSession()
  const awards = useCompetitions((all) => all.awards)
  const months = useCompetitions((all) => all.months[game])
  const house = useSamplePeople()
  const history = useGameHistory()
  const prizes = usePrizeTable(game, period)

  const read = async () => !(await Promise.all([syncAwards(), syncMonths(game), refreshGameHistory()])).includes(false)
  const { failed, again } = useLoad(hasAccount && read, [game], { refreshes: true })
  useLoad(hasAccount && (() => syncRanking(game, period)), [game, period])

  const boardOf = (key: string) =>
    hasAccount ? (months?.find((month) => month.key === key)?.podium ?? NOTHING) : simulatedBoard(house, game, period, key)
  const judge = hasAccount ? awards && { awards } : { prizes }
  const isRead = !hasAccount || (awards !== null && months !== undefined)
  return {
    periods: judge ? pastPeriods({ game, period, now, history, boardOf, judge }) : NOTHING,
    prizes,
    unread: !isRead && (failed ? 'lost' : 'waiting'),
    retry: again,
  }
}
