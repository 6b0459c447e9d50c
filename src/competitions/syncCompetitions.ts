import { onRealtimeEvent } from '#/core/realtime/socket'
import { fieldsOf } from '#/lib/readFields'
import { syncWallet } from '#/rewards/walletStore'
import { syncAwards, syncCups, syncLeagues } from './competitionApi'

let listens = false

/** Brings cups and leagues up to date, now and whenever one of the person's has ended; of a ranking, what it has brought. */
export async function syncCompetitions(): Promise<void> {
  if (!listens)
    onRealtimeEvent((_, { name, data }) => {
      if (name !== 'notification.new') return
      const { type } = fieldsOf(fieldsOf(data).notification)
      if (type === 'cup.result') void Promise.all([syncCups(), syncWallet()])
      if (type === 'league.result') void Promise.all([syncLeagues(), syncWallet()])
      if (type === 'rank.result') void Promise.all([syncAwards(), syncWallet()])
    })
  listens = true
  await Promise.all([syncCups(), syncLeagues()])
}
