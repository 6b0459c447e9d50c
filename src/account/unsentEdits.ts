import { citySlug } from '#/people/citySlug'
import { isoDay, type ProfileFields, profileFields, unsentFields } from '#/people/profileFields'
import { MAX_INTERESTS, type Place, type Profile, type Synced } from '#/people/profileStore'

type Part = keyof ProfileFields | 'place' | 'terms'

/** When the server last accepted each part. Responses to earlier requests don't include it. */
const savedAt = new Map<Part, number>()
export const noteSaved = (...parts: Part[]): void => {
  for (const part of parts) savedAt.set(part, performance.now())
}

/** A hidden city makes no difference, and the server may not even store it. */
export const samePlace = (a: Place, b: Place) => a.mode === b.mode && (a.mode === 'off' || a.cityId === b.cityId)

/** The place that still has to be sent. A location determined by the phone is sent elsewhere. */
export const unsentPlace = ({ place, synced }: Profile): Place | null =>
  place.mode === 'device' || samePlace(place, synced.place) ? null : place

export const hasUnsentConsent = ({ consent, synced }: Profile): boolean => consent !== null && consent.at !== synced.consentAt

/** The user's own record in the server's response about the account. */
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

/** Merges another phone's additions and removals into the user's list, because the list is sent as a whole and would undo them. */
function withTheirChanges(own: readonly string[], known: readonly string[], theirs: readonly string[]): string[] {
  const stay = own.filter((id) => theirs.includes(id) || !known.includes(id))
  return [...stay, ...theirs.filter((id) => !own.includes(id) && !known.includes(id))].slice(0, MAX_INTERESTS)
}

/**
 * Adds the user's unsent changes to the server's response, so that applying it undoes nothing. Returns the state on which phone and server
 * agree. Both must be applied in one step, or the difference would look like a change by the user.
 */
export function holdUnsentEdits(profile: Profile, { askedAt, user }: Answer): Synced {
  const { consent, synced } = profile
  const own = profileFields(profile)
  const unsent = unsentFields(own, synced.fields)
  const isSavedSince = (part: Part) => (savedAt.get(part) ?? 0) >= askedAt
  const isNewer = (part: Part) => part in unsent || isSavedSince(part)
  const fields: ProfileFields = {
    // Fields that the response lacks are unchanged, and aren't sent again.
    ...synced.fields,
    bio: user.bio || null,
    interests: user.interests ?? synced.fields.interests,
    ...(user.name && { name: user.name }),
    ...(user.gender && { gender: user.gender }),
    ...(user.birth && { birth_date: isoDay(user.birth) }),
  }
  // Values saved since the request are newer than the response.
  for (const part of Object.keys(synced.fields) as (keyof ProfileFields)[])
    if (isSavedSince(part)) Object.assign(fields, { [part]: synced.fields[part] })

  // A name that is too short to be sent is still being typed.
  if (isNewer('name') || profile.name.trim() !== (synced.fields.name ?? '')) user.name = profile.name
  if (isNewer('bio')) user.bio = profile.bio
  if (isNewer('gender')) user.gender = null
  if (isNewer('interests')) user.interests = withTheirChanges(own.interests, synced.fields.interests, fields.interests)
  if (isNewer('birth_date')) user.birth = null
  if (unsentPlace(profile) || isNewer('place')) user.place = null
  if (consent && (hasUnsentConsent(profile) || isNewer('terms'))) user.terms = consent.version

  const { mode, city_id } = user.place ?? {}
  // The server may forget a hidden city, so the phone keeps it.
  const hidden = mode === 'off' ? profile.place.cityId : null
  return { ...synced, fields, place: mode ? { mode, cityId: citySlug(city_id) ?? hidden } : synced.place }
}
