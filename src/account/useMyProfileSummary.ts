import { cityById } from '#/core/text/cities'
import { ageFrom } from '#/core/text/jalali'
import { useProfileStore } from '#/people/profileStore'
import { usePrivacyStore } from './privacyStore'

/** The user's data for the profile screens. */
export function useMyProfileSummary() {
  const { name, birth, bio, place, verify } = useProfileStore()
  const showAge = usePrivacyStore((privacy) => privacy.showAge)
  const chosenCity = place.mode === 'manual'
  const city = chosenCity && place.cityId ? cityById(place.cityId) : null
  return {
    name: name.trim(),
    age: birth && ageFrom(birth),
    bio: bio.trim(),
    city: city?.name ?? null,
    chosenCity,
    hidden: place.mode === 'off',
    ageHidden: !showAge,
    verified: verify.state === 'verified',
  }
}
