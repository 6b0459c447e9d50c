import { dedupe } from '#/core/net/dedupe'
import { retryUntilSuccess } from '#/core/net/retry'
import { syncWallet } from '#/rewards/walletStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/**
 * Reads what the user really owns after an uncertain purchase, and then the balance. Without a connection, this happens as soon as it is
 * back.
 */
export const recheckPurchase = dedupe(() =>
  // Owned items first: a balance already reduced by the price would look too small to buy the item.
  retryUntilSuccess(async () => (await refreshGamesHub.runAgain()) && (await loadGameSets.runAgain()) && syncWallet.runAgain()),
)
