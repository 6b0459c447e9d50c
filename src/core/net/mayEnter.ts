import { getDeviceId } from './deviceId'
import { removeDevice } from './deviceSessionsApi'
import type { Entry } from './enterAccount'
import { mayLeaveFor } from './leaving'
import { whoseThings } from './sessionStore'

/**
 * Whether the account that a reply lets into may take the place of the one that is here. `isOwn`: it is the same person's, going on. Where they
 * would rather stay, nobody would ever use the session that the server has just made, and it would stand among that account's devices.
 */
export async function mayEnter({ userId, name, username, fresh, tokens }: Entry, isOwn = fresh): Promise<boolean> {
  const whose = whoseThings(userId, isOwn)
  if (whose === 'own' || (await mayLeaveFor(name || username, whose === 'guest'))) return true
  void getDeviceId().then(({ id }) => removeDevice(id, { headers: { Authorization: `Bearer ${tokens.token}` } }))
  return false
}
