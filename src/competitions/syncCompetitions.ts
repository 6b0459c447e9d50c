import { onNotification } from '#/notifications/onNotification'
import { syncWallet } from '#/rewards/walletStore'
import { syncAwards, syncCups, syncLeagues } from './competitionApi'

let listens = false

/** Brings cups and leagues up to date, now and whenever one of the person's has ended; of a ranking, what it has brought. */
export async function syncCompetitions(): Promise<void> {
  if (!listens) {
    onNotification('cup.result', () => Promise.all([syncCups(), syncWallet()]))
    onNotification('league.result', () => Promise.all([syncLeagues(), syncWallet()]))
    onNotification('rank.result', () => Promise.all([syncAwards(), syncWallet()]))
  }
  listens = true
  await Promise.all([syncCups(), syncLeagues()])
}
