import { apiRequest } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { askUntilAnswered } from '#/core/net/whenBack'
import { countsHere } from '#/core/net/withoutAccount'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { applyHoldings } from './walletStore'

const read = sharedRead(() =>
  askUntilAnswered(async () => {
    if (countsHere()) return true
    const askedAt = performance.now()
    const user = fieldsOf(fieldsOf(await apiRequest('/me')).user)
    const [coins, diamonds, xp] = [numberOf(user.coins), numberOf(user.diamonds), numberOf(user.xp)]
    if (coins === null) return false
    applyHoldings({ coins, diamonds, xp, gold_until: numberOf(user.gold_until), boost_until: numberOf(user.boost_until) }, askedAt)
    return true
  }),
)

/**
 * Reads balances, Gold and level afresh, and asks until there is an answer. For whatever the server pays by itself. The two places that know
 * of that call it: the end of a match (`playAt`, `giveUp`), and news of a kind that `pays` (its row in the notifications' registry).
 */
export const readHoldings = (): void => {
  if (!countsHere()) void read.afresh()
}
