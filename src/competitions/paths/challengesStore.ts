import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { kept } from '#/lib/keptStore'
import { mapped, number, shaped } from '#/lib/shapes'

interface ChallengesState {
  /** When each step's reward was claimed. */
  claimed: Record<string, number>
  claim: (step: string) => void
}

export const useChallengesStore = create<ChallengesState>()(
  kept(
    (set) => ({
      claimed: {},
      claim: (step) => set(({ claimed }) => (step in claimed ? {} : { claimed: { ...claimed, [step]: serverNow() } })),
    }),
    { name: 'kv.challenges', version: 2, read: shaped({ claimed: mapped(number) }) },
  ),
)
