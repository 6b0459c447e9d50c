import { dedupe } from '#/core/net/dedupe'
import { retryUntilSuccess } from '#/core/net/retry'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/** Reads what the user really owns after an uncertain purchase. Without a connection, this happens as soon as it is back. */
export const recheckPurchase = dedupe(() => retryUntilSuccess(async () => (await refreshGamesHub.runAgain()) && loadGameSets()))
