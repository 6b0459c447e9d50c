import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number, object, string } from '#/lib/schema'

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
    scope: 'account',
    read: fields({ table: nullable(object({ game: string, at: number })) }),
  }),
)
