import { setClientHeaders } from '#/core/net/request/requestHeaders'
import { readText, removeText, writeText } from '#/core/storage/storedText'
import { settleAll } from '#/lib/settleAll'
import { getDeviceId } from './deviceId'
import { logout } from './deviceSessionsApi'
import { endSessionLater, forgetPhone } from './forgetPhone'
import { restartApp } from './restartApp'
import { SIGNED_OUT, useSessionStore } from './sessionStore'
import { storeTokens } from './tokens'
import { deleteLocalFiles, LEAVING_KEY, sealStorage, wipeLocalData } from './wipe'

/** `signOut` keeps the account on this device's sign-in screen; the others remove it. */
type SignOutMode = 'signOut' | 'forget' | 'delete'

type Wiper = () => unknown
const wipers = new Set<Wiper>()

/**
 * Registers a function that removes data outside the page's storage, or must run before the account goes. Stored entries named `kv.`, and
 * databases and caches named `kv-`, are removed automatically.
 */
export function onSignOut(wiper: Wiper): () => void {
  wipers.add(wiper)
  return () => wipers.delete(wiper)
}

/**
 * Leaves the account on this device and restarts the app. The mode is stored first, so that the next start can finish the sign-out if the
 * app ends meanwhile.
 */
export async function signOut(mode: SignOutMode, endOnServer?: () => Promise<unknown>): Promise<void> {
  writeText(LEAVING_KEY, mode)
  await endOnServer?.()
  const { known } = useSessionStore.getState()
  let isEnded = mode === 'delete'
  const endSession = async () => {
    isEnded = (await (mode === 'signOut' ? logout() : forgetPhone())) || isEnded
  }
  // Runs while the tokens still exist, because the server requires them.
  await settleAll([endSession, ...wipers])
  if (!isEnded) await endSessionLater(mode === 'signOut')
  await storeTokens()
  // The account by number goes with the others, because it may be the same user's.
  useSessionStore.setState({ ...SIGNED_OUT, ...(mode === 'signOut' ? { known } : { byNumber: null, forgets: true }) })
  wipeLocalData(mode === 'signOut')
  sealStorage()
  await settleAll([deleteLocalFiles])
  removeText(LEAVING_KEY)
  restartApp()
}

/** Finishes a sign-out during which the app has ended. */
export async function finishSignOut(): Promise<void> {
  const mode = readText(LEAVING_KEY)
  // The server ends the session of the device in the header.
  setClientHeaders({ deviceId: (await getDeviceId()).id })
  await signOut(mode === 'forget' || mode === 'delete' ? mode : 'signOut')
}
