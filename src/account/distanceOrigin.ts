import { useSessionStore } from '#/core/session/sessionStore'
import { cityById } from '#/core/text/cities'
import { cityCoords } from '#/core/text/cityCoords'
import { haversineKm, type LngLat } from '#/lib/geo'
import type { Person } from '#/people/person'
import { type Profile, useProfileStore } from './profileStore'

/** Origin of the sample users' distances, near the first two of them. */
export const DEMO_ORIGIN: LngLat = [51.6672, 32.6448]

type Placed = Pick<Profile, 'place'>
type Identified = { userId: string | null; guestAt: number | null }

/** Finding a city searches the whole gazetteer, so the last result is cached. */
let last: { cityId: string | null; at: LngLat | null } = { cityId: null, at: null }

function getPlaceCoords({ place: { mode, cityId } }: Placed): LngLat | null {
  if (mode === 'off' || !cityId) return null
  if (last.cityId !== cityId) last = { cityId, at: cityCoords(cityId) ?? null }
  return last.at
}

const isSignedIn = ({ userId, guestAt }: Identified) => !!(userId || guestAt)

/**
 * The origin of all distances: the place in the user's profile, or the samples' origin when signed out. Null: the place is unknown, and so
 * are all distances.
 */
export const distanceOrigin = (): LngLat | null =>
  isSignedIn(useSessionStore.getState()) ? getPlaceCoords(useProfileStore.getState()) : DEMO_ORIGIN

export function useDistanceOrigin(): LngLat | null {
  const signedIn = useSessionStore(isSignedIn)
  const place = useProfileStore(getPlaceCoords)
  return signedIn ? place : DEMO_ORIGIN
}

const homeCity = ({ place }: Placed) => cityById(place.cityId)

type Located = Pick<Person, 'at' | 'cityId' | 'city'>

/**
 * Kilometres between the user and a person; null if either place is unknown. No distance is known within the user's own city, because all
 * distances are measured from its centre.
 */
export function distanceFromMe({ at, cityId, city }: Located, from = distanceOrigin(), home = homeCity(useProfileStore.getState())) {
  // People who were loaded before the server's list of cities have only its name.
  const isNeighbour = home && (cityId === home.id || city.fa === home.name.fa)
  return at && from && !isNeighbour ? haversineKm(from, at) : null
}

/** The same as a hook that follows the user's place. */
export function useDistanceFromMe(): (person: Located) => number | null {
  const from = useDistanceOrigin()
  const home = useProfileStore(homeCity)
  return (person) => distanceFromMe(person, from, home)
}
