import { readText, removeText, writeText } from '#/lib/storedText'
import { pause } from '#/lib/time'
import { setClientHeaders } from './apiClient'
import { getDeviceId } from './deviceId'
import { logout, removeDevice } from './deviceSessionsApi'
import { restartApp } from './restartApp'
import { SIGNED_OUT, useSessionStore } from './sessionStore'
import { hasSession, storeTokens } from './tokens'
import { deleteLocalFiles, LEAVING_KEY, sealStorage, wipeLocalData } from './wipe'

/** `signOut` keeps the account as known to this device, for the next sign-in; the others forget it. */
type SignOutMode = 'signOut' | 'forget' | 'delete'

const LONGEST_WAIT_MS = 2000

type Wiper = () => unknown
const wipers = new Set<Wiper>()

/**
 * For what a feature keeps outside the page's own storage, or has to end before the account goes. Stored entries named `kv.`, and
 * databases and caches named `kv-`, go by themselves.
 */
export function onSignOut(wiper: Wiper): () => void {
  wipers.add(wiper)
  return () => wipers.delete(wiper)
}

/** Never holds the sign-out up: without a network, or with a database that won't close, it goes on. */
async function settle(work: (() => unknown)[]): Promise<void> {
  const all = Promise.allSettled(work.map(async (run) => run()))
  await Promise.race([all, pause(LONGEST_WAIT_MS)])
}

/** Takes this phone off the account's devices, which ends its session, too. */
async function forgetPhone(): Promise<void> {
  if (hasSession()) await removeDevice((await getDeviceId()).id, { keepalive: true })
}

/**
 * Leaves the account on this device and starts the app anew. What is said on the way out holds from its first word: the way that was chosen
 * is noted before it, and where the app ends meanwhile, the next start goes on from there.
 */
export async function signOut(mode: SignOutMode, goodbye?: () => Promise<unknown>): Promise<void> {
  writeText(LEAVING_KEY, mode)
  await goodbye?.()
  const known = mode === 'signOut' ? useSessionStore.getState().known : null
  // While the tokens are still held: the server refuses the call without them.
  await settle([mode === 'signOut' ? logout : forgetPhone, ...wipers])
  await storeTokens()
  useSessionStore.setState({ ...SIGNED_OUT, known, forgets: mode === 'signOut' ? null : true })
  wipeLocalData()
  sealStorage()
  await settle([deleteLocalFiles])
  removeText(LEAVING_KEY)
  restartApp()
}

/** For a start that finds the note of an app that ended while somebody left. */
export async function finishLeaving(): Promise<void> {
  const mode = readText(LEAVING_KEY)
  // The server ends the session of the device that says so.
  setClientHeaders({ deviceId: (await getDeviceId()).id })
  await signOut(mode === 'forget' || mode === 'delete' ? mode : 'signOut')
}
