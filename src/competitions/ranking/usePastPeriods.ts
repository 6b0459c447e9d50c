import { useIsMe } from '#/account/ownIdentity'
import { useServerDay } from '#/core/clock/useNow'
import { useLoad } from '#/core/net/useLoad'
import { useHasSession } from '#/core/session/tokens'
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
  /** Empty until everything has loaded. Without the prizes every period would look unpaid, and without the matches unplayed. */
  periods: PastPeriod[]
  prizes: PrizeTable
  /** Whether the server's data is still loading or failed to load. */
  unread: false | 'waiting' | 'lost'
  retry: () => Promise<unknown>
}

/** A game's past weeks or months. */
export function usePastPeriods(game: string, period: EndingPeriod): Past {
  const now = useServerDay()
  const hasAccount = useHasSession()
  const awards = useCompetitions((all) => all.awards)
  const months = useCompetitions((all) => all.months[game])
  const house = useSamplePeople()
  const isMe = useIsMe()
  const history = useGameHistory()
  const prizes = usePrizeTable(game, period)

  // Prizes that were read before say nothing about a period that has ended since.
  const loadOwnEntries = async () => !(await Promise.all([syncAwards(), refreshGameHistory()])).includes(false)
  const ownResults = useLoad(hasAccount && loadOwnEntries, [], { refreshes: true })
  const podiums = useLoad(hasAccount && (() => syncMonths(game)), [game], { refreshes: true })
  useLoad(hasAccount && (() => syncRanking(game, period)), [game, period])

  const boardOf = (key: string) =>
    hasAccount ? (months?.find((month) => month.key === key)?.podium ?? NOTHING) : simulatedBoard(house, game, period, key)
  const isRead = !hasAccount || (ownResults.data && awards !== null && months !== undefined)
  const judge = hasAccount ? { awards: awards ?? NOTHING, isMe } : { prizes }
  return {
    periods: isRead ? pastPeriods({ game, period, now, history, boardOf, judge }) : NOTHING,
    prizes,
    unread: !isRead && (ownResults.failed || podiums.failed ? 'lost' : 'waiting'),
    retry: () => Promise.all([ownResults.reload(), podiums.reload()]),
  }
}
