import { create } from 'zustand'
import { persisted } from '#/lib/persistedStore'
import { number, orNull, shaped } from '#/lib/shapes'
import { useProfileStore } from '#/people/profileStore'
import { isBirthday } from '#/ui/rules/birthday'

interface BirthdayState {
  /** The last year in which the user took the gift. */
  claimedYear: number | null
  /** The last year in which the server had no gift. */
  closedYear: number | null
  /** Returns false if the gift of that year was already taken. */
  claim: (year: number) => boolean
}

export const useBirthdayStore = create<BirthdayState>()(
  persisted(
    (set, get) => ({
      claimedYear: null,
      closedYear: null,
      claim: (claimedYear) => {
        if (get().claimedYear === claimedYear) return false
        set({ claimedYear })
        return true
      },
    }),
    { name: 'kv.birthday', whose: 'account', read: shaped({ claimedYear: orNull(number), closedYear: orNull(number) }) },
  ),
)

export const useIsMyBirthday = (now: number): boolean => useProfileStore(({ birth }) => birth !== null && isBirthday(birth, now))
