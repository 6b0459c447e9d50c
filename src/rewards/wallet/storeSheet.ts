import { create } from 'zustand'
import { knowBalances, useWalletStore } from '../walletStore'

export type Currency = 'gem' | 'coin'

interface StoreSheet {
  open: boolean
  tab: Currency
  /** So much is missing for what the person wanted. */
  reason: { kind: 'short'; need: number } | null
  /** The balance from which that was reckoned. */
  had: number
  hide: () => void
}

export const useStoreSheet = create<StoreSheet>()((set) => ({
  open: false,
  tab: 'coin',
  reason: null,
  had: 0,
  hide: () => set({ open: false }),
}))

/** Shows the balance of a currency and how to get more of it: from a balance chip, or because a price was too high. */
export function openStoreSheet(tab: Currency, reason: StoreSheet['reason'] = null): void {
  useStoreSheet.setState({ open: true, tab, reason, had: balanceIn(tab, useWalletStore.getState()) })
  if (reason) void knowBalances()
}

export const balanceIn = (tab: Currency, { diamonds, coins }: { diamonds: number; coins: number }): number =>
  tab === 'gem' ? diamonds : coins

/** What is still missing, also when the balance comes or grows while the sheet is open. */
export const shortBy = ({ reason, had }: Pick<StoreSheet, 'reason' | 'had'>, balance: number): number =>
  reason ? Math.max(0, reason.need - (balance - had)) : 0
