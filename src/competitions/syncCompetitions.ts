import { syncCups, syncLeagues, syncRanking } from './competitionApi'
import { useCompetitions } from './competitionsStore'
import type { RankPeriod } from './rankingBoard'

/** Refreshes the leaderboards that were shown in this run and may still be open. */
const syncShownRankings = () =>
  Object.keys(useCompetitions.getState().rankings).map((key) => {
    const [game, period] = key.split(':') as [string, RankPeriod]
    return syncRanking(game, period)
  })

/** Reloads cups, leagues and rankings. Returns false if some of them couldn't be loaded. */
export async function syncCompetitions(): Promise<boolean> {
  const taken = await Promise.all([syncCups(), syncLeagues(), ...syncShownRankings()])
  return taken.every(Boolean)
}
