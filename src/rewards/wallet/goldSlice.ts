import { serverNow } from '#/core/clock/serverClock'
import { DAY, MINUTE } from '#/lib/time'
import type { WalletSlice, WalletState } from '../walletStore'

/** The Gold membership, and the boost of the user's card in discovery. */
export interface Gold {
  gold: boolean
  goldUntil: number | null
  boostUntil: number | null
  boostFrom: number | null
  setGoldUntil: (until: number) => void
  extendGold: (days: number) => void
  endGold: () => void
  startBoost: (minutes: number) => void
  setBoostUntil: (until: number) => void
}

/** The unlimited cards end with the membership. The server sends the new quota with the next cards. */
const withoutGold = ({ quota }: WalletState): Partial<WalletState> => ({
  gold: false,
  goldUntil: null,
  // The cards used during the membership don't count in the next batch.
  ...(quota?.unlimited && { quota: null, used: 0 }),
})

/** What changes if the membership is over by now. */
export const endedGold = (wallet: WalletState, now: number): Partial<WalletState> =>
  wallet.gold && wallet.goldUntil && now >= wallet.goldUntil ? withoutGold(wallet) : {}

export const goldSlice: WalletSlice<Gold> = (set, get) => ({
  gold: false,
  goldUntil: null,
  boostUntil: null,
  boostFrom: null,
  setGoldUntil: (goldUntil) => set({ gold: true, goldUntil }),
  extendGold: (days) => {
    if (days <= 0) return
    const { gold, goldUntil } = get()
    const from = Math.max(serverNow(), gold && goldUntil ? goldUntil : 0)
    set({ gold: true, goldUntil: from + days * DAY })
  },
  endGold: () => set(withoutGold),
  startBoost: (minutes) => {
    const from = Math.max(serverNow(), get().boostUntil ?? 0)
    get().setBoostUntil(from + minutes * MINUTE)
  },
  setBoostUntil: (boostUntil) => {
    const now = serverNow()
    const runs = (get().boostUntil ?? 0) > now
    set({ boostUntil, boostFrom: (runs && get().boostFrom) || now })
  },
})
