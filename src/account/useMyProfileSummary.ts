/*
 * Combines the profile and privacy stores into display values, with the age counted up to the
 * current day.
 */
import { useToday } from '#/core/clock/useNow'
import { useShownText } from '#/core/net/writing/shownText'
import { ageFrom } from '#/core/text/jalali'
import { chosenCity } from './chosenCity'
import { usePrivacyStore } from './privacyStore'
import { useProfileStore } from './profileStore'

/** The user's data for the profile screens. */
export function useMyProfileSummary() {
  const profile = useProfileStore()
  const { birth, place, verify } = profile
  const bio = useShownText('profile', 'bio', profile.bio)
  const today = useToday()
  const showAge = usePrivacyStore((privacy) => privacy.showAge)
  // The age is present even when `ageHidden` is set, and `hidden` concerns the place alone, so
  // callers must check both flags themselves.
  return {
    age: birth && ageFrom(birth, today),
    bio: bio.trim(),
    city: chosenCity(profile)?.name ?? null,
    hidden: place.mode === 'off',
    ageHidden: !showAge,
    verified: verify.state === 'verified',
  }
}
