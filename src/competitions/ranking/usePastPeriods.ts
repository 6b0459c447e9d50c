import { useIsMe } from '#/account/ownIdentity'
import { useServerDay } from '#/core/clock/useNow'
import { useLoad } from '#/core/net/reading/useLoad'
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
  const awards = useCompetitions((all) => all.awards)
  const months = useCompetitions((all) => all.months[game])
  const house = useSamplePeople()
  const isMe = useIsMe()
  const history = useGameHistory()
  const prizes = usePrizeTable(game, period)

  // Prizes that were read before say nothing about a period that has ended since.
  const loadOwnEntries = async () => !(await Promise.all([syncAwards(), refreshGameHistory()])).includes(false)
  const ownResults = useLoad(loadOwnEntries, [], { refreshes: true })
  const podiums = useLoad(() => syncMonths(game), [game], { refreshes: true })
  useLoad(() => syncRanking(game, period), [game, period])

  const boardOf = (key: string) =>
    house.length ? simulatedBoard(house, game, period, key) : (months?.find((month) => month.key === key)?.podium?.slice(0, 3) ?? NOTHING)
  const isRead = house.length > 0 || (ownResults.data && awards !== null && months !== undefined)
  return {
    periods: isRead ? pastPeriods({ game, period, now, history, boardOf, awards: awards ?? NOTHING, isMe }) : NOTHING,
    prizes,
    unread: !isRead && (ownResults.failed || podiums.failed ? 'lost' : 'waiting'),
    retry: () => Promise.all([ownResults.reload(), podiums.reload()]),
  }
}
