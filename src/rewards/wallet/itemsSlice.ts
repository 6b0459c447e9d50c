import { fieldsOf } from '#/lib/readFields'
import { ownedIn, type Price } from '../purchases'
import type { WalletSlice } from '../walletStore'

/** What the user owns for ludo, and the bought avatars. Bought items are available at once. */
export interface Items {
  /** The selected ludo board, and the owned ones. */
  board: string
  boards: string[]
  dice: string[]
  pawns: string[]
  avatars: string[]
  /** `onRefused` runs if the server then refuses the purchase. */
  buyAvatar: (id: string, price: number, currency: 'gem' | 'coin', onRefused?: () => unknown) => boolean
  buyBoard: (id: string, price: number) => boolean
  setBoard: (id: string) => void
  buyDice: (id: string, price: number) => boolean
  buyPawns: (id: string, price: number) => boolean
  hydrateLudo: (owned: { dice?: string[]; pawn?: string[]; board?: string[] }) => void
}

/** The server's names for the lists. */
const KINDS = { boards: 'board', dice: 'dice', pawns: 'pawn', avatars: 'avatar' } as const
type List = keyof typeof KINDS

/** The items that everyone owns. */
const FREE: Record<List, string[]> = { boards: ['default'], dice: ['ivory'], pawns: ['classic'], avatars: [] }
const withFree = (list: List, owned: readonly string[]) => [...new Set([...FREE[list], ...owned])]

const coins = (price: number): Price => ({ price, currency: 'coin' })

export const itemsSlice: WalletSlice<Items> = (set, get) => {
  /** Buys an item and adds it to its list. Returns false if it is already owned or too expensive. */
  function buyItem(list: List, id: string, price: Price, onRefused: () => unknown = () => {}): boolean {
    if (get()[list].includes(id)) return false
    const kind = KINDS[list]
    return get().buy({
      ...price,
      path: '/games/cosmetics',
      json: { kind, ref: id },
      take: () => set({ [list]: [...get()[list], id] }),
      done: (response) => {
        const owned = ownedIn(fieldsOf(response).owned, kind)
        if (owned) set({ [list]: withFree(list, owned) })
      },
      undo: () => {
        set({ [list]: get()[list].filter((other) => other !== id) })
        onRefused()
      },
    })
  }

  return {
    board: 'default',
    ...FREE,
    buyAvatar: (id, price, currency, onRefused) => buyItem('avatars', id, { price, currency }, onRefused),
    buyBoard: (id, price) => {
      const { board: before } = get()
      const bought = buyItem('boards', id, coins(price), () => {
        if (get().board === id) set({ board: before })
      })
      if (bought) set({ board: id })
      return bought
    },
    setBoard: (id) => set(({ boards }) => (boards.includes(id) ? { board: id } : {})),
    buyDice: (id, price) => buyItem('dice', id, coins(price)),
    buyPawns: (id, price) => buyItem('pawns', id, coins(price)),
    hydrateLudo: ({ dice, pawn, board }) =>
      set({
        ...(dice && { dice: withFree('dice', dice) }),
        ...(pawn && { pawns: withFree('pawns', pawn) }),
        ...(board && { boards: withFree('boards', board) }),
      }),
  }
}
