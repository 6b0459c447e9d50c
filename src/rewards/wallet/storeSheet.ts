import { create } from 'zustand'

export type Currency = 'gem' | 'coin'

interface StoreSheet {
  open: boolean
  tab: Currency
  /** So much is missing for what the person wanted. */
  reason: { kind: 'short'; need: number } | null
  hide: () => void
}

export const useStoreSheet = create<StoreSheet>()((set) => ({
  open: false,
  tab: 'coin',
  reason: null,
  hide: () => set({ open: false }),
}))

/** Shows the balance of a currency and how to get more of it: from a balance chip, or because a price was too high. */
export const openStoreSheet = (tab: Currency, reason: StoreSheet['reason'] = null): void =>
  useStoreSheet.setState({ open: true, tab, reason })
