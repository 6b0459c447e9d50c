import { useIsHeldUp } from '#/core/net/useIsHeldUp'
import { PRIVACY } from './privacyStore'
import { usePhotosToTell } from './profilePhotos'
import { placeValue, profileValues } from './profileValues'
import { useIsUntold } from './settingsSync'

/** Whether others still see the user's card as it was before the latest changes. */
export function useIsCardOutdated(): boolean {
  const isUnsent = [profileValues.useIsWaiting(), placeValue.useIsWaiting(), usePhotosToTell() > 0].some(Boolean)
  return [useIsHeldUp(isUnsent), useIsUntold(PRIVACY.showAge), useIsUntold(PRIVACY.showOnline)].some(Boolean)
}
