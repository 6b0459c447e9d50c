import { citySlug } from '#/people/citySlug'
import { isoDay, type ProfileFields, profileFields, unsentFields } from '#/people/profileFields'
import { MAX_INTERESTS, type Place, type Profile, type Synced } from '#/people/profileStore'

type Part = keyof ProfileFields | 'place' | 'terms'

/** When each part was last taken by the server: an answer that was asked for before knows nothing of it. */
const savedAt = new Map<Part, number>()
export const noteSaved = (...parts: Part[]): void => {
  for (const part of parts) savedAt.set(part, performance.now())
}

/** Which city it is that isn't shown makes no difference: the server may not even keep it. */
export const samePlace = (a: Place, b: Place) => a.mode === b.mode && (a.mode === 'off' || a.cityId === b.cityId)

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

/** They are told as a whole: what another phone has added or taken away since goes into the own list, or telling that would undo it. */
function withTheirChanges(own: readonly string[], known: readonly string[], theirs: readonly string[]): string[] {
  const stay = own.filter((id) => theirs.includes(id) || !known.includes(id))
  return [...stay, ...theirs.filter((id) => !own.includes(id) && !known.includes(id))].slice(0, MAX_INTERESTS)
}

/**
 * Puts into the server's answer what the person has changed here since it was true, so that taking it over undoes nothing. Gives what phone
 * and server agree on with it: both are taken over in one step, or the one without the other would look like a change of the person's.
 */
export function holdUnsentEdits(profile: Profile, { askedAt, user }: Answer): Synced {
  const { consent, synced } = profile
  const own = profileFields(profile)
  const unsent = unsentFields(own, synced.fields)
  const isSavedSince = (part: Part) => (savedAt.get(part) ?? 0) >= askedAt
  const isNewer = (part: Part) => part in unsent || isSavedSince(part)
  const fields: ProfileFields = {
    // What the answer leaves out is no news, and nothing to be told again.
    ...synced.fields,
    bio: user.bio || null,
    interests: user.interests ?? synced.fields.interests,
    ...(user.name && { name: user.name }),
    ...(user.gender && { gender: user.gender }),
    ...(user.birth && { birth_date: isoDay(user.birth) }),
  }
  // What was saved since is known better than the answer has it.
  for (const part of Object.keys(synced.fields) as (keyof ProfileFields)[])
    if (isSavedSince(part)) Object.assign(fields, { [part]: synced.fields[part] })

  // A name that is too short to be sent is somebody's who is still writing.
  if (isNewer('name') || profile.name.trim() !== (synced.fields.name ?? '')) user.name = profile.name
  if (isNewer('bio')) user.bio = profile.bio
  if (isNewer('gender')) user.gender = null
  if (isNewer('interests')) user.interests = withTheirChanges(own.interests, synced.fields.interests, fields.interests)
  if (isNewer('birth_date')) user.birth = null
  if (unsentPlace(profile) || isNewer('place')) user.place = null
  if (consent && (hasUnsentConsent(profile) || isNewer('terms'))) user.terms = consent.version

  const { mode, city_id } = user.place ?? {}
  // The server may forget a city that isn't shown. Here it waits for being shown again.
  const hidden = mode === 'off' ? profile.place.cityId : null
  return { ...synced, fields, place: mode ? { mode, cityId: citySlug(city_id) ?? hidden } : synced.place }
}
