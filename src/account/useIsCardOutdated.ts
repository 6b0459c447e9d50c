import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import { PRIVACY } from './privacyStore'
import { useIsProfilePending } from './profileSync'
import { useIsSettingPending } from './settingsSync'

/** Whether others still see the user's card as it was before the latest changes. */
export function useIsCardOutdated(): boolean {
  return [useIsDelayed(useIsProfilePending()), useIsSettingPending(PRIVACY.showAge), useIsSettingPending(PRIVACY.showOnline)].some(Boolean)
}
