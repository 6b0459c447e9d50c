import { askGuestToSignIn, checkGuest } from '#/account/signIn/signInFlow'
import { useSessionStore } from '#/core/session/sessionStore'
import { getAccessToken } from '#/core/session/tokens'
import { isSigningIn, signInGuest } from '#/core/signIn/signInApi'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'

/** Creates the account of a user who entered as a guest, perhaps offline. Returns false if nobody is signed in. */
export async function ensureAccount(): Promise<boolean> {
  if (await getAccessToken()) return true
  const { userId, guestAt } = useSessionStore.getState()
  if (userId || !guestAt) return false
  // A user who is signing in needs no guest account.
  if (isSigningIn()) throw new Error('somebody is signing in')
  // It throws only if there is no point in retrying.
  const guest = await signInGuest(checkGuest).catch((error) => {
    whenFree('result', () => askGuestToSignIn(error))
    return null
  })
  if (guest && !guest.ok) throw new Error('no guest account')
  return guest !== null
}
