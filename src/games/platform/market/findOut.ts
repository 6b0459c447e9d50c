import { sharedRead } from '#/core/net/sharedRead'
import { askUntilAnswered } from '#/core/net/whenBack'
import { syncWallet } from '#/rewards/walletStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/** Reads what the person owns after all, and then what is left in the purse. Without a connection, as soon as it is back. */
export const findOut = sharedRead(() =>
  askUntilAnswered(async () => {
    // What was bought first: a balance that lacks its price would look too small to buy it.
    if (!(await refreshGamesHub())) return false
    await Promise.all([syncWallet(), loadGameSets()])
  }),
)
