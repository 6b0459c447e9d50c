import { onNotification } from '#/notifications/onNotification'
import { syncAwards, syncCups, syncLeagues, syncRanking } from './competitionApi'
import { useCompetitions } from './competitionsStore'
import type { RankPeriod } from './rankingBoard'

let listens = false

/** The boards that were shown in this run, and may be on screen: yesterday's say nothing of today. */
const syncShownRankings = () =>
  Object.keys(useCompetitions.getState().rankings).map((key) => {
    const [game, period] = key.split(':') as [string, RankPeriod]
    return syncRanking(game, period)
  })

/**
 * Brings cups, leagues and rankings up to date, now and whenever one of the person's has ended; of a ranking, what it has brought. False: not
 * all has come.
 */
export async function syncCompetitions(): Promise<boolean> {
  if (!listens) {
    onNotification('cup.result', syncCups)
    onNotification('league.result', syncLeagues)
    onNotification('rank.result', syncAwards)
  }
  listens = true
  const taken = await Promise.all([syncCups(), syncLeagues(), ...syncShownRankings()])
  return taken.every(Boolean)
}
