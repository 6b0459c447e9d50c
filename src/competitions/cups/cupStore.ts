import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { flag, listed, mapped, maybe, number, oneOf, record, shaped, text } from '#/lib/shapes'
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

const entry = record({
  cupId: text,
  joinedAt: number,
  matches: listed(
    record({
      id: text,
      at: number,
      won: flag,
      points: number,
      flags: listed(oneOf(['away', 'fast', 'device'])),
      correct: maybe(number),
      place: maybe(number),
      seats: maybe(number),
      pawnsHome: maybe(number),
      goals: maybe(number),
      against: maybe(number),
    }),
  ),
  state: oneOf(ENTRY_STATES),
  rank: maybe(number),
  prize: maybe(number),
  holdReason: maybe(oneOf(['fast', 'device'])),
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
      whose: 'account',
      version: 1,
      keep: ({ entries, appealed }) => ({ entries, appealed }),
      read: shaped({ entries: mapped(entry), appealed: mapped((value) => (value === 'server' ? value : number(value))) }),
    },
  ),
)
