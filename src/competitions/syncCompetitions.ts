import { onNotification } from '#/notifications/onNotification'
import { syncAwards, syncCups, syncLeagues } from './competitionApi'

let listens = false

/** Brings cups and leagues up to date, now and whenever one of the person's has ended; of a ranking, what it has brought. False: not all has come. */
export async function syncCompetitions(): Promise<boolean> {
  if (!listens) {
    onNotification('cup.result', syncCups)
    onNotification('league.result', syncLeagues)
    onNotification('rank.result', syncAwards)
  }
  listens = true
  const taken = await Promise.all([syncCups(), syncLeagues()])
  return taken.every(Boolean)
}
