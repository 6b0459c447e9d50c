import { gameItemPurchase, type Price } from '../purchases'
import type { WalletSlice } from '../walletStore'

/** What the user owns for ludo, and the bought avatars. */
export interface Items {
  boards: string[]
  dice: string[]
  pawns: string[]
  avatars: string[]
  /** `onRefused` runs if the server then refuses the purchase. */
  buyAvatar: (id: string, price: number, currency: Price['currency'], onRefused?: () => unknown) => boolean
  /** These buy for coins on this phone, without an account. They return false if the item is owned or too expensive. */
  buyBoard: (id: string, price: number) => boolean
  buyDice: (id: string, price: number) => boolean
  buyPawns: (id: string, price: number) => boolean
  hydrateLudo: (owned: { dice?: string[]; pawn?: string[]; board?: string[] }) => void
}

/** The items that everyone owns. */
const FREE = { boards: ['default'], dice: ['ivory'], pawns: ['classic'] }
type LudoList = keyof typeof FREE
const withFree = (list: LudoList, owned: readonly string[]) => [...new Set([...FREE[list], ...owned])]

export const itemsSlice: WalletSlice<Items> = (set, get) => {
  const buyOnPhone = (list: LudoList) => (id: string, price: number) => {
    if (get()[list].includes(id) || !get().spendCoins(price)) return false
    set({ [list]: [...get()[list], id] })
    return true
  }
  return {
    ...FREE,
    avatars: [],
    buyAvatar: (id, price, currency, onRefused) => {
      if (get().avatars.includes(id)) return false
      const purchase = gameItemPurchase('avatar', id, (change) => set(({ avatars }) => ({ avatars: change(avatars) })))
      const undo = () => {
        purchase.undo()
        onRefused?.()
      }
      return get().buyAtOnce({ price, currency, ...purchase, undo })
    },
    buyBoard: buyOnPhone('boards'),
    buyDice: buyOnPhone('dice'),
    buyPawns: buyOnPhone('pawns'),
    hydrateLudo: ({ dice, pawn, board }) =>
      set({
        ...(dice && { dice: withFree('dice', dice) }),
        ...(pawn && { pawns: withFree('pawns', pawn) }),
        ...(board && { boards: withFree('boards', board) }),
      }),
  }
}
