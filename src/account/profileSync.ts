import { useState } from 'react'
import type { UnsentData } from '#/core/net/leaving'
import { signedInAs } from '#/core/net/sessionStore'
import { useHasSession } from '#/core/net/tokens'
import { useIsHeldUp } from '#/core/net/useIsHeldUp'
import { whenBack } from '#/core/net/whenBack'
import { useProfileStore } from '#/people/profileStore'
import { photosToTell, uploadProfilePhotos, usePhotosToTell } from './profilePhotos'
import { dropBlockedTexts, placeValue, profileValues } from './profileValues'
import type { ProfileSyncStatus } from './setup/profileLabels'

export const saveProfileNow = profileValues.send

const sendPhotos = async () => void (signedInAs() && (await uploadProfilePhotos(useProfileStore.getState().photos)))

export const profileWaits: UnsentData = {
  called: 'leave.profile',
  count: () => Object.keys({ ...profileValues.waiting(), ...placeValue.waiting() }).length + photosToTell(),
  send: () => Promise.all([profileValues.send(), placeValue.send(), sendPhotos()]),
}

/** Whether the server doesn't have the whole profile yet. */
export const useIsProfileWaiting = (): boolean =>
  [profileValues.useIsWaiting(), placeValue.useIsWaiting(), usePhotosToTell() > 0].some(Boolean)

/** The state of saving the profile. There is no save button; changes are sent automatically. */
export function useProfileSyncStatus(): ProfileSyncStatus {
  const isWaiting = useIsProfileWaiting()
  const profile = useProfileStore()
  const isHeldUp = useIsHeldUp(isWaiting && profile)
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
  useProfileStore.subscribe(({ photos, synced }, before) => {
    if (photos !== before.photos || synced.removed !== before.synced.removed) void sendPhotos()
  })
  whenBack(sendPhotos)
}
