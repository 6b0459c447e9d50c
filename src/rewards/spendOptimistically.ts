import { hasSession } from '#/core/session/tokens'
import { isPurchasePending, type Order, order, type Price } from './purchases'
import type { Balances } from './wallet/balancesSlice'

interface Purchase extends Omit<Order, keyof Price>, Price {
  /** Adds the item. */
  take: () => void
  /** Every call is a separate purchase. Without it, a call during an equal waiting purchase counts as a second tap and is ignored. */
  each?: boolean
}

/**
 * Buys or claims something at once: deducts the price, adds the item, and settles it with the server in the background. Afterwards the
 * server's balances apply. Returns false and changes nothing if the balance is too low.
 */
export function spendOptimistically(
  { spendDiamonds, spendCoins }: Pick<Balances, 'spendDiamonds' | 'spendCoins'>,
  { price, currency, take, each = false, ...request }: Purchase,
): boolean {
  if (!each && isPurchasePending(request)) return true
  if (!(currency === 'gem' ? spendDiamonds(price) : spendCoins(price))) return false
  take()
  // Without a session the app shows samples, and nothing is sent. The error `owned` means that the item was bought on another phone: the
  // user keeps it and gets the price back.
  if (hasSession()) order({ ...request, price, currency, undo: (error) => error.code === 'owned' || request.undo(error) })
  return true
}
