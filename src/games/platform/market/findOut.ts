import { retryUntilAnswered } from '#/core/net/retry'
import { sharedRead } from '#/core/net/sharedRead'
import { syncWallet } from '#/rewards/walletStore'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/**
 * Reads what the user really owns after an uncertain purchase, and then the balance. Without a connection, this happens as soon as it is
 * back.
 */
export const findOut = sharedRead(() =>
  // Owned items first: a balance already reduced by the price would look too small to buy the item.
  retryUntilAnswered(async () => (await refreshGamesHub()) && (await loadGameSets()) && syncWallet()),
)
