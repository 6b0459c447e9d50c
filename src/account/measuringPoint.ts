import { useSessionStore } from '#/core/net/sessionStore'
import { haversineKm, type LngLat } from '#/lib/geo'
import { type Profile, useProfileStore } from '#/people/profileStore'
import { cityCoords } from '#/ui/text/cityCoords'

/** Where sample people are measured from, near the first two of them. */
export const DEMO_ORIGIN: LngLat = [51.6672, 32.6448]

type Placed = Pick<Profile, 'place'>
type Identified = { userId: string | null; guestAt: number | null }

/** A city's point is looked up in the whole gazetteer, so the last one is kept. */
let last: { cityId: string | null; at: LngLat | null } = { cityId: null, at: null }

function placeOf({ place: { mode, cityId } }: Placed): LngLat | null {
  if (mode === 'off' || !cityId) return null
  if (last.cityId !== cityId) last = { cityId, at: cityCoords(cityId) ?? null }
  return last.at
}

const isSignedIn = ({ userId, guestAt }: Identified) => !!(userId || guestAt)

/**
 * The point from which every distance counts: the place of the person's own profile, or for who isn't signed in, that of the sample
 * people. Null: nothing is known, and so is no distance.
 */
export const measuringPoint = (): LngLat | null =>
  isSignedIn(useSessionStore.getState()) ? placeOf(useProfileStore.getState()) : DEMO_ORIGIN

export function useMeasuringPoint(): LngLat | null {
  const signedIn = useSessionStore(isSignedIn)
  const place = useProfileStore(placeOf)
  return signedIn ? place : DEMO_ORIGIN
}

/** Kilometres between the person and a point; null when either is unknown. */
export const distanceFromMe = (at: LngLat | null | undefined, from = measuringPoint()): number | null =>
  at && from ? haversineKm(from, at) : null

/** The same, following the own place. */
export function useDistanceFromMe(): (at: LngLat | null | undefined) => number | null {
  const from = useMeasuringPoint()
  return (at) => distanceFromMe(at, from)
}
