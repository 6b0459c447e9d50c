import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import { hasSession } from '#/core/session/tokens'
import { isPurchasePending, type Price, type PurchaseCallbacks, sendPurchase } from '../purchases'
import type { WalletSlice } from '../walletStore'

interface Purchase extends Price, PurchaseCallbacks {
  path: string
  json?: object
  /** Adds the item. */
  take: () => void
  /** Every call is a separate purchase. Without it, a call during an equal waiting purchase counts as a second tap and is ignored. */
  each?: boolean
}

export interface Balances {
  /** The gem balance. */
  diamonds: number
  coins: number
  addDiamonds: (amount: number) => void
  addCoins: (amount: number) => void
  spendDiamonds: (price: number) => boolean
  spendCoins: (price: number) => boolean
  /**
   * For what the user gets at the tap, such as a reaction during a match: deducts the price, adds the item, and sends the purchase until there
   * is a response. Returns false and changes nothing if the balance is too low, so call `canPay` before. Everything else is bought with `buy`.
   */
  buyAtOnce: (purchase: Purchase) => boolean
  exchange: (gems: number) => boolean
}

export const balancesSlice: WalletSlice<Balances> = (set, get) => ({
  diamonds: 0,
  coins: 0,
  addDiamonds: (amount) => set(({ diamonds }) => ({ diamonds: diamonds + amount })),
  addCoins: (amount) => set(({ coins }) => ({ coins: coins + amount })),
  spendDiamonds: (price) => {
    if (get().diamonds < price) return false
    get().addDiamonds(-price)
    return true
  },
  spendCoins: (price) => {
    if (get().coins < price) return false
    get().addCoins(-price)
    return true
  },
  buyAtOnce: ({ price, currency, path, json, take, each, done, undo }) => {
    if (!each && isPurchasePending({ path, json })) return true
    const { spendDiamonds, spendCoins } = get()
    if (!(currency === 'gem' ? spendDiamonds : spendCoins)(price)) return false
    take()
    // Without an account, everything stays on this phone. The error `owned` means that the item was bought on another phone: the user keeps
    // it and gets the price back.
    if (hasSession()) sendPurchase({ path, json, price, currency }, { done, undo: (error) => error.code === 'owned' || undo(error) })
    return true
  },
  exchange: (gems) => {
    if (gems <= 0 || !get().spendDiamonds(gems)) return false
    get().addCoins(gems * GEM_TO_COIN)
    return true
  },
})
