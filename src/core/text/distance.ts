import { useT } from '#/core/i18n/hooks'

/** The positions of users are blurred, so a distance is one of these ranges and never a number. */
type DistanceBucket = 'near' | 'close' | 'mid' | 'far'

export const distanceBucket = (km: number): DistanceBucket => (km < 1 ? 'near' : km < 3 ? 'close' : km < 5 ? 'mid' : 'far')

type DistanceText = (km: number | null | undefined) => string

/** Returns texts such as "1–3 km". */
export function useDistanceText(): DistanceText {
  const t = useT()
  return (km) => (km == null ? t('around.unknownDistance') : t(`distance.${distanceBucket(km)}`))
}

/** Returns texts such as "Nearby". */
export function useShortDistanceText(): DistanceText {
  const t = useT()
  return (km) => t(`distance.short.${km == null ? 'unknown' : distanceBucket(km)}`)
}
