import { useIsHeldUp } from '#/core/net/useIsHeldUp'
import { PRIVACY } from './privacyStore'
import { useIsProfileWaiting } from './profileSync'
import { useIsUntold } from './settingsSync'

/** Whether others still see the user's card as it was before the latest changes. */
export function useIsCardOutdated(): boolean {
  return [useIsHeldUp(useIsProfileWaiting()), useIsUntold(PRIVACY.showAge), useIsUntold(PRIVACY.showOnline)].some(Boolean)
}
