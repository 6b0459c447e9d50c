import { create } from 'zustand'
import { useProfileStore } from '#/account/profileStore'
import { useLocale } from '#/core/i18n/hooks'
import { BIRTHDAY_GRANT, birthdayYear } from '#/core/rules/birthday'
import { orLocal } from '#/core/session/withoutAccount'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number } from '#/lib/schema'
import { grantRewards } from '#/rewards/grantRewards'
import { claimBirthdayGift } from '#/rewards/wallet/walletCalls'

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

/** Takes this year's gift. */
export const takeBirthdayGift = orLocal(
  async (year: number) => {
    const outcome = await claimBirthdayGift()
    // The server has no such gift, so the next start doesn't offer it.
    if (outcome === 'missing') useBirthdayStore.setState({ closedYear: year })
    // `taken`: by another phone, or by an earlier tap whose response was lost.
    if (outcome === 'given' || outcome === 'taken') useBirthdayStore.getState().claim(year)
    return outcome
  },
  async (year) => {
    if (!useBirthdayStore.getState().claim(year)) return 'taken'
    grantRewards([
      { kind: 'coin', amount: BIRTHDAY_GRANT.coins },
      { kind: 'gem', amount: BIRTHDAY_GRANT.gems },
    ])
    return 'given'
  },
)

/** The year whose gift the user can take today; null if it isn't their birthday. */
export function useMyBirthdayYear(now: number): number | null {
  const locale = useLocale()
  return useProfileStore(({ birth }) => birth && birthdayYear(birth, locale, now))
}
