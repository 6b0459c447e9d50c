import { citySlug } from '#/people/citySlug'
import { isoDay, type ProfileFields, profileFields, unsentFields } from '#/people/profileFields'
import { type Place, type Profile, useProfileStore } from '#/people/profileStore'

type Part = keyof ProfileFields | 'place' | 'terms'

/** When each part was last taken by the server: an answer that was asked for before knows nothing of it. */
const savedAt = new Map<Part, number>()
export const noteSaved = (...parts: Part[]): void => {
  for (const part of parts) savedAt.set(part, performance.now())
}

export const samePlace = (a: Place, b: Place) => a.mode === b.mode && a.cityId === b.cityId

/** The place that still has to be told. Where this phone is goes another way. */
export const unsentPlace = ({ place, synced }: Profile): Place | null =>
  place.mode === 'device' || samePlace(place, synced.place) ? null : place

export const hasUnsentConsent = ({ consent, synced }: Profile): boolean => consent !== null && consent.at !== synced.consentAt

/** The person's own record, as the server's answer about the account has it. */
interface Answer {
  askedAt: number
  user: {
    id: number
    name: string
    bio: string
    gender: string | null
    interests: string[] | null
    birth: { y: number; m: number; d: number } | null
    place: { mode: Place['mode']; city_id: number | null } | null
    terms: string | null
  }
}

/** Puts into the server's answer what the person has changed here since it was true, so that taking it over undoes nothing. */
export function holdUnsentEdits({ askedAt, user }: Answer): void {
  const { forUser, consent, reset } = useProfileStore.getState()
  const id = String(user.id)
  if (forUser !== null && forUser !== id) {
    reset()
    // The terms were accepted a moment ago, on the way in.
    useProfileStore.setState({ consent })
  }
  const profile = useProfileStore.getState()
  const { synced } = profile
  const own = profileFields(profile)
  const unsent = unsentFields(own, synced.fields)
  const isNewer = (part: Part) => part in unsent || (savedAt.get(part) ?? 0) >= askedAt
  const fields: ProfileFields = {
    bio: user.bio || null,
    interests: user.interests ?? synced.fields.interests,
    ...(user.name && { name: user.name }),
    ...(user.gender && { gender: user.gender }),
    ...(user.birth && { birth_date: isoDay(user.birth) }),
  }
  // What was saved since is known better than the answer has it.
  for (const part of Object.keys(synced.fields) as (keyof ProfileFields)[])
    if ((savedAt.get(part) ?? 0) >= askedAt) Object.assign(fields, { [part]: synced.fields[part] })

  // A name that is too short to be sent is somebody's who is still writing.
  if (isNewer('name') || profile.name.trim() !== (synced.fields.name ?? '')) user.name = profile.name
  if (isNewer('bio')) user.bio = profile.bio
  if (isNewer('gender')) user.gender = null
  if (isNewer('interests')) user.interests = null
  if (isNewer('birth_date')) user.birth = null
  if (unsentPlace(profile) || isNewer('place')) user.place = null
  if (consent && (hasUnsentConsent(profile) || isNewer('terms'))) user.terms = consent.version

  const place = user.place ? { mode: user.place.mode, cityId: citySlug(user.place.city_id) ?? null } : synced.place
  useProfileStore.setState({ forUser: id, synced: { ...synced, fields, place } })
}
