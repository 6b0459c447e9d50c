import { apiRequest } from '#/core/net/apiClient'
import { retryUntilAnswered } from '#/core/net/retry'
import { sharedRead } from '#/core/net/sharedRead'
import { hasSession } from '#/core/net/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyHoldings } from './walletStore'

const read = sharedRead(() =>
  retryUntilAnswered(async () => {
    const askedAt = performance.now()
    const user = fieldsOf(fieldsOf(await apiRequest('/me')).user)
    const [coins, diamonds, xp] = [numberOf(user.coins), numberOf(user.diamonds), numberOf(user.xp)]
    if (coins === null) return false
    applyHoldings({ coins, diamonds, xp, gold_until: numberOf(user.gold_until), boost_until: numberOf(user.boost_until) }, askedAt)
    return true
  }),
)

/**
 * Reloads balances, gold and level, with retries until there is a response. Needed when the server pays without a request. Called at the
 * end of a match (`playAt`, `giveUp`), and for notifications whose row in the registry has `pays`. Resolves to whether they have arrived.
 */
export const readHoldings = async (): Promise<boolean> => hasSession() && (await read.afresh())
