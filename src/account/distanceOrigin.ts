import { useSessionStore } from '#/core/session/sessionStore'
import { cityCoords } from '#/core/text/cityCoords'
import { haversineKm, type LngLat } from '#/lib/geo'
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

/** Kilometres between the user and a point; null if either is unknown. */
export const distanceFromMe = (at: LngLat | null | undefined, from = distanceOrigin()): number | null =>
  at && from ? haversineKm(from, at) : null

/** The same as a hook that follows the user's place. */
export function useDistanceFromMe(): (at: LngLat | null | undefined) => number | null {
  const from = useDistanceOrigin()
  return (at) => distanceFromMe(at, from)
}
