import { retryUntilSuccess } from '#/core/net/connection/retry'
import { dedupe } from '#/core/net/request/dedupe'
import { refreshGamesHub } from '../hub/refreshHub'
import { loadGameSets } from './gameSets'

/** Reads what the user really owns after an uncertain purchase. Without a connection, this happens as soon as it is back. */
export const recheckPurchase = dedupe(() => retryUntilSuccess(async () => (await refreshGamesHub.runAgain()) && loadGameSets()))
