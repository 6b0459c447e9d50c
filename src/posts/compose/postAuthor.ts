import { chosenCity } from '#/account/chosenCity'
import { distanceOrigin } from '#/account/distanceOrigin'
import { useProfileStore } from '#/account/profileStore'
import { ageFrom } from '#/core/text/jalali'
import { EMPTY_PERSON, type Identity, type Person } from '#/people/person'

/** The user as the author of a post that the server doesn't have yet. The filters of the explore tab compare the facts of their profile. */
export function postAuthor(me: Identity): Person {
  const profile = useProfileStore.getState()
  const { birth, gender, seal, verify } = profile
  const city = chosenCity(profile)
  return {
    ...EMPTY_PERSON,
    ...me,
    age: birth ? ageFrom(birth) : 0,
    gender: gender === 'woman' ? 'w' : gender === 'man' ? 'm' : null,
    photoVerified: verify.state === 'verified',
    seal: seal ?? undefined,
    city: city?.name ?? EMPTY_PERSON.city,
    cityId: city?.id,
    at: distanceOrigin(),
    online: true,
  }
}
