import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { persisted } from '#/lib/persistedStore'
import { number, orNull, record, shaped, text } from '#/lib/shapes'

/** Its id in the list of tables. */
export const OWN_TABLE = 'mine'

interface MyTable {
  table: { game: string; at: number } | null
  open: (game: string) => void
  close: () => void
}

/** The table that a user without an account has opened on this phone. */
export const useMyTableStore = create<MyTable>()(
  persisted((set) => ({ table: null, open: (game) => set({ table: { game, at: serverNow() } }), close: () => set({ table: null }) }), {
    name: 'kv.myTable',
    whose: 'account',
    read: shaped({ table: orNull(record({ game: text, at: number })) }),
  }),
)
