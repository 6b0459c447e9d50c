import { create } from 'zustand'
import { isBirthday } from '#/core/rules/birthday'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number } from '#/lib/schema'
import { useProfileStore } from '#/people/profileStore'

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
    { name: 'kv.birthday', scope: 'account', read: fields({ claimedYear: nullable(number), closedYear: nullable(number) }) },
  ),
)

export const useIsMyBirthday = (now: number): boolean => useProfileStore(({ birth }) => birth !== null && isBirthday(birth, now))
