import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { array, boolean, fields, number, object, oneOf, optional, record, string } from '#/lib/schema'
import { type CupEntry, ENTRY_STATES } from './cup'

interface CupState {
  /** The user's entries by cup. For signed-in users, these are the server's. */
  entries: Record<string, CupEntry>
  /** The phone is an emulator. */
  virtual: boolean
  /** Cups whose held prize the user has appealed: the ticket's id, or `server`. */
  appealed: Record<string, number | 'server'>
  put: (entry: CupEntry) => void
}

const entry = object({
  cupId: string,
  joinedAt: number,
  matches: array(
    object({
      id: string,
      at: number,
      won: boolean,
      points: number,
      flags: array(oneOf(['away', 'fast', 'device'])),
      correct: optional(number),
      place: optional(number),
      seats: optional(number),
      pawnsHome: optional(number),
      goals: optional(number),
      against: optional(number),
    }),
  ),
  state: oneOf(ENTRY_STATES),
  rank: optional(number),
  prize: optional(number),
  holdReason: optional(oneOf(['fast', 'device'])),
})

export const useCupStore = create<CupState>()(
  persisted(
    (set) => ({
      entries: {},
      virtual: false,
      appealed: {},
      put: (entry) => set(({ entries }) => ({ entries: { ...entries, [entry.cupId]: entry } })),
    }),
    {
      name: 'kv.cup',
      scope: 'account',
      version: 1,
      partialize: ({ entries, appealed }) => ({ entries, appealed }),
      read: fields({ entries: record(entry), appealed: record((value) => (value === 'server' ? value : number(value))) }),
    },
  ),
)
