import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { number, orNull, shaped } from '#/lib/shapes'
import { useProfileStore } from '#/people/profileStore'
import { isBirthday } from '#/ui/rules/birthday'

interface BirthdayState {
  /** The last year whose gift was taken. */
  claimedYear: number | null
  /** The last year in which the server had no gift to give. */
  closedYear: number | null
  /** False when that year's gift was taken before. */
  claim: (year: number) => boolean
}

export const useBirthdayStore = create<BirthdayState>()(
  kept(
    (set, get) => ({
      claimedYear: null,
      closedYear: null,
      claim: (claimedYear) => {
        if (get().claimedYear === claimedYear) return false
        set({ claimedYear })
        return true
      },
    }),
    { name: 'kv.birthday', read: shaped({ claimedYear: orNull(number), closedYear: orNull(number) }) },
  ),
)

export const useIsMyBirthday = (now: number): boolean => useProfileStore(({ birth }) => birth !== null && isBirthday(birth, now))
