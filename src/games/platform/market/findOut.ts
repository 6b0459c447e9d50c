import { syncWallet } from '#/rewards/walletStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/** Reads what the person owns after all, and then what is left in the purse. Without a connection, as soon as it is back. */
export async function findOut(): Promise<void> {
  // What was bought first: a balance that lacks its price would look too small to buy it.
  if (await refreshGamesHub()) await Promise.all([syncWallet(), loadGameSets()])
  else addEventListener('online', findOut, { once: true })
}
