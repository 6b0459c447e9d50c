import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { fields, number, record } from '#/lib/schema'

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
    { name: 'kv.challenges', scope: 'account', version: 2, read: fields({ claimed: record(number) }) },
  ),
)
