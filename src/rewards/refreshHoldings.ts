import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyWalletSnapshot } from './walletStore'

const readUntilSuccess = dedupe(() =>
  retryUntilSuccess(async () => {
    const requestedAt = performance.now()
    const user = fieldsOf(fieldsOf(await apiRequest('/me', { reads: [] })).user)
    if (numberOf(user.coins) === null) return false
    applyWalletSnapshot(user, requestedAt, true)
    return true
  }),
)

/**
 * Reloads balances, gold and level, with retries until there is a response. Needed when the server pays without a request. Called at the
 * end of a match (`markMatchPlaying`, `giveUp`), and for notifications whose row in the registry has `pays`. Resolves to whether they have
 * arrived.
 */
export const refreshHoldings = async (): Promise<boolean> => hasSession() && (await readUntilSuccess.runAgain())
