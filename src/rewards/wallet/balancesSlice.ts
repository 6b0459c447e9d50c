import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import type { WalletSlice } from '../walletStore'

export interface Balances {
  /** The gem balance. */
  diamonds: number
  coins: number
  addDiamonds: (by: number) => void
  addCoins: (by: number) => void
  spendDiamonds: (price: number) => boolean
  spendCoins: (price: number) => boolean
  exchange: (gems: number) => boolean
}

export const balancesSlice: WalletSlice<Balances> = (set, get) => ({
  diamonds: 0,
  coins: 0,
  addDiamonds: (by) => set(({ diamonds }) => ({ diamonds: diamonds + by })),
  addCoins: (by) => set(({ coins }) => ({ coins: coins + by })),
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
  exchange: (gems) => {
    if (gems <= 0 || !get().spendDiamonds(gems)) return false
    get().addCoins(gems * GEM_TO_COIN)
    return true
  },
})
