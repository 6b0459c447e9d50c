import type { TextKey } from '#/core/i18n/translate'
import type { Place, VerifyState } from '../profileStore'

/** State of saving the last change of the profile. */
export type ProfileSyncStatus = 'idle' | 'saving' | 'saved' | 'rejected' | 'offline'

export const PROFILE_SYNC_LABELS: Record<ProfileSyncStatus, TextKey> = {
  idle: 'profile.foot',
  saving: 'profile.sync.saving',
  saved: 'profile.sync.saved',
  rejected: 'profile.sync.rejected',
  offline: 'profile.sync.offline',
}

export const PLACE_MODE_LABELS: Record<Place['mode'], TextKey> = {
  device: 'setup.review.place.device',
  manual: 'setup.review.place.manual',
  off: 'setup.place.off',
}

export const VERIFY_STATE_LABELS: Record<VerifyState, TextKey> = {
  none: 'profile.verify.none',
  pending: 'profile.verify.pending',
  verified: 'profile.verify.verified',
  retry: 'profile.verify.retry',
  rejected: 'profile.verify.rejected',
}
