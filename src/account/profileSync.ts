import { useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import type { UnsentData } from '#/core/session/leaving'
import { currentAccountId } from '#/core/session/sessionStore'
import { useHasSession } from '#/core/session/tokens'
import { countPendingPhotos, syncProfilePhotos } from './profilePhotos'
import { useProfileStore } from './profileStore'
import { dropBlockedTexts, placeValue, profileValues } from './profileValues'
import type { ProfileSyncStatus } from './setup/profileLabels'

export const saveProfileNow = profileValues.send

const sendPhotos = async () => void (currentAccountId() && (await syncProfilePhotos()))

export const unsentProfile: UnsentData = {
  called: 'leave.profile',
  count: () => Object.keys({ ...profileValues.pending(), ...placeValue.pending() }).length + countPendingPhotos(),
  send: () => Promise.all([saveProfileNow(), placeValue.send(), sendPhotos()]),
}

/** Whether the server doesn't have the whole profile yet. */
export const useIsProfilePending = (): boolean =>
  [profileValues.useIsPending(), placeValue.useIsPending(), useProfileStore(countPendingPhotos) > 0].some(Boolean)

/**
 * The state of saving the profile. There is no save button; changes are sent automatically. `isChoosing`: the user is at the wheels for the
 * date of birth, which is sent afterwards.
 */
export function useProfileSyncStatus(isChoosing = false): ProfileSyncStatus {
  const isWaiting = useIsProfilePending()
  // Each attempt to send a photo changes its slot.
  const edits = useProfileStore(useShallow(({ slots, photos, ...others }) => others))
  const isHeldUp = useIsDelayed(isWaiting && !isChoosing && edits)
  const hasSession = useHasSession()
  const isRefused = profileValues.useRefused().length > 0
  const [hasWaited, setHasWaited] = useState(isWaiting)
  if (isWaiting && !hasWaited) setHasWaited(true)
  if (!hasSession) return 'idle'
  if (isWaiting) return isHeldUp ? 'offline' : 'saving'
  if (isRefused) return 'rejected'
  return hasWaited ? 'saved' : 'idle'
}

let watching = false

/** Sends the photos that the last run has left, and every change of them from now on. The other values are sent by themselves. */
export function startProfileSync(): void {
  // The app may have been closed while the user was typing a blocked text.
  if (!watching) dropBlockedTexts()
  void sendPhotos()
  if (watching) return
  watching = true
  useProfileStore.subscribe(({ photos }, before) => {
    if (photos !== before.photos && String(photos) !== String(before.photos)) void sendPhotos()
  })
  onReturnOrReconnect(sendPhotos)
}
