import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { persisted } from '#/lib/persistedStore'
import { mapped, number, shaped } from '#/lib/shapes'

interface ChallengesState {
  /** When each step's reward was claimed. */
  claimed: Record<string, number>
  claim: (step: string) => void
}

export const useChallengesStore = create<ChallengesState>()(
  persisted(
    (set) => ({
      claimed: {},
      claim: (step) => set(({ claimed }) => (step in claimed ? {} : { claimed: { ...claimed, [step]: serverNow() } })),
    }),
    { name: 'kv.challenges', whose: 'account', version: 2, read: shaped({ claimed: mapped(number) }) },
  ),
)
