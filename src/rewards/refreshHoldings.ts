import { apiRequest } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { retryUntilSuccess } from '#/core/net/retry'
import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyHoldings } from './walletStore'

const read = dedupe(() =>
  retryUntilSuccess(async () => {
    const requestedAt = performance.now()
    const user = fieldsOf(fieldsOf(await apiRequest('/me')).user)
    const [coins, diamonds, xp] = [numberOf(user.coins), numberOf(user.diamonds), numberOf(user.xp)]
    if (coins === null) return false
    applyHoldings({ coins, diamonds, xp, gold_until: numberOf(user.gold_until), boost_until: numberOf(user.boost_until) }, requestedAt)
    return true
  }),
)

/**
 * Reloads balances, gold and level, with retries until there is a response. Needed when the server pays without a request. Called at the
 * end of a match (`playAt`, `giveUp`), and for notifications whose row in the registry has `pays`. Resolves to whether they have arrived.
 */
export const refreshHoldings = async (): Promise<boolean> => hasSession() && (await read.afresh())
