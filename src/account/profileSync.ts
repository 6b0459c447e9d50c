import { anyReply, apiRequest, isRefusal } from '#/core/net/apiClient'
import type { UnsentData } from '#/core/net/leaving'
import { keepRetrying } from '#/core/net/retry'
import { signedInAs } from '#/core/net/sessionStore'
import { sharedRead } from '#/core/net/sharedRead'
import { whenBack } from '#/core/net/whenBack'
import { type Profile, TERMS_VERSION, useProfileStore } from '#/people/profileStore'
import { photosToTell, uploadProfilePhotos } from './profilePhotos'
import { dropBlockedTexts, placeValue, profileValues } from './profileValues'

export const saveProfileNow = profileValues.send

export async function postConsents(version = TERMS_VERSION): Promise<void> {
  const call = { method: 'POST', once: 'ever', isAnswer: anyReply } as const
  const told = ['terms', 'privacy'].map((doc) => apiRequest('/me/consents', { ...call, json: { doc, version } }))
  for (const one of await Promise.allSettled(told)) if (one.status === 'rejected') throw one.reason
}

const unsentConsent = ({ consent, synced }: Profile) => (consent?.at === synced.consentAt ? null : consent)

/** Returns false if there was no response. */
const tellConsent = sharedRead(async () => {
  const consent = unsentConsent(useProfileStore.getState())
  if (!consent) return true
  try {
    await postConsents(consent.version)
    useProfileStore.setState(({ synced }) => ({ synced: { ...synced, consentAt: consent.at } }))
    return true
  } catch (error) {
    return isRefusal(error)
  }
})
const tellConsentLater = sharedRead(() => keepRetrying(tellConsent))

/** Sends the consent and the photos that the server doesn't have yet. The other values are sent by themselves. */
function push(): void {
  if (!signedInAs()) return
  void tellConsent.afresh().then((isTold) => isTold || tellConsentLater())
  void uploadProfilePhotos(useProfileStore.getState().photos)
}

export const profileWaits: UnsentData = {
  called: 'leave.profile',
  count: () => Object.keys({ ...profileValues.waiting(), ...placeValue.waiting() }).length + photosToTell(),
  send: () => Promise.all([profileValues.send(), placeValue.send(), uploadProfilePhotos(useProfileStore.getState().photos)]),
}

let watching = false

/** Sends what the last run has left, and every change from now on. */
export function startProfileSync(): void {
  // The app may have been closed while the user was typing a blocked text.
  if (!watching) dropBlockedTexts()
  push()
  if (watching) return
  watching = true
  useProfileStore.subscribe(({ photos, consent, synced }, before) => {
    if (photos !== before.photos || consent !== before.consent || synced.removed !== before.synced.removed) push()
  })
  whenBack(push)
}
