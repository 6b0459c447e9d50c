import { create } from 'zustand'
import { knowBalances, useWalletStore } from '../walletStore'

export type Currency = 'gem' | 'coin'

interface StoreSheet {
  open: boolean
  tab: Currency
  /** The amount that is missing for what the user wanted. */
  reason: { kind: 'short'; need: number } | null
  /** The balance when the missing amount was calculated. */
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

/** Shows the balance of a currency and how to get more of it. Opened by a tap on a balance, or because something was too expensive. */
export function openStoreSheet(tab: Currency, reason: StoreSheet['reason'] = null): void {
  useStoreSheet.setState({ open: true, tab, reason, had: balanceIn(tab, useWalletStore.getState()) })
  if (reason) void knowBalances()
}

export const balanceIn = (tab: Currency, { diamonds, coins }: { diamonds: number; coins: number }): number =>
  tab === 'gem' ? diamonds : coins

/** The amount that is still missing, updated when the balance grows while the sheet is open. */
export const shortBy = ({ reason, had }: Pick<StoreSheet, 'reason' | 'had'>, balance: number): number =>
  reason ? Math.max(0, reason.need - (balance - had)) : 0
