import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import type { CupEntry } from './cup'

interface CupState {
  /** The person's part in cups, by cup. With a session these are the server's. */
  entries: Record<string, CupEntry>
  /** The phone is known to be an emulator. */
  virtual: boolean
  /** The cups whose held prize the person has asked about: the ticket's number, or `server`. */
  appealed: Record<string, number | 'server'>
  put: (entry: CupEntry) => void
}

export const useCupStore = create<CupState>()(
  kept(
    (set) => ({
      entries: {},
      virtual: false,
      appealed: {},
      put: (entry) => set(({ entries }) => ({ entries: { ...entries, [entry.cupId]: entry } })),
    }),
    { name: 'kv.cup', version: 1, keep: ({ entries, appealed }) => ({ entries, appealed }) },
  ),
)
