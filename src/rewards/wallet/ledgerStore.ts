/*
 * Keeps the wallet's latest transactions in a persisted store, newest first and capped at
 * `MAX_ENTRIES`. `add` puts one entry at the front, while `hydrate` replaces the whole list and
 * marks it as the server's.
 */
import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { optionalList } from '#/lib/readFields'
import { array, fields, number, object, oneOf, optional, string } from '#/lib/schema'

export interface LedgerEntry {
  id: string
  /** The reason of the transaction: `game`, `gift`, `exchange`, or one of the server's kinds. */
  kind: string
  /** Positive for income, negative for spending. */
  amount: number
  currency: 'gem' | 'coin' | 'day'
  note?: string
  at: number
}

export const MAX_ENTRIES = 100

interface LedgerState {
  /** Newest first. */
  entries: LedgerEntry[]
  /**
   * Only `hydrate` sets `server` and only `clear` sets `device` again; `add` leaves it as it is.
   */
  source: 'device' | 'server'
  add: (entry: Omit<LedgerEntry, 'id' | 'at'> & { at?: number }) => void
  hydrate: (entries: LedgerEntry[]) => void
  clear: () => void
}

const entry = object({
  id: string,
  kind: string,
  amount: number,
  currency: oneOf(['gem', 'coin', 'day']),
  note: optional(string),
  at: number,
})

/** The latest transactions of gems, coins and gold days. */
export const useLedgerStore = create<LedgerState>()(
  persisted(
    (set) => ({
      entries: [],
      source: 'device',
      add: ({ at = serverNow(), ...entry }) =>
        set(({ entries }) => {
          // Joins the time, the length before insertion and the end of the newest id: an empty
          // list gives `…-0-0`, the next entry `…-1--0-0`.
          const id = [at.toString(36), entries.length.toString(36), entries[0]?.id.slice(-4) ?? '0'].join('-')
          return { entries: [{ ...entry, id, at }, ...entries].slice(0, MAX_ENTRIES) }
        }),
      // Keeps the order it gets, so callers must sort newest first, or the cut drops the wrong
      // entries.
      hydrate: (entries) => set({ entries: entries.slice(0, MAX_ENTRIES), source: 'server' }),
      clear: () => set({ entries: [], source: 'device' }),
    }),
    {
      name: 'kv.ledger',
      scope: 'firstAccount',
      version: 2,
      isCache: true,
      read: fields({ entries: array(entry), source: oneOf(['device', 'server']) }),
      migrate: ({ entries }) => ({
        entries: optionalList<LedgerEntry>(entries, 'object').filter(({ currency }) => ['gem', 'coin', 'day'].includes(currency)),
        source: 'device',
      }),
    },
  ),
)
