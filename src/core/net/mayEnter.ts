import { getDeviceId } from './deviceId'
import { removeDevice } from './deviceSessionsApi'
import type { Entry } from './enterAccount'
import { mayLeaveFor } from './leaving'
import { hasAccount, isGuest, whoseThings } from './sessionStore'

/**
 * Whether the account in a sign-in response may replace the current one. `isOwn`: it belongs to the same user. If the user prefers to stay,
 * the new session is ended, because it would remain in that account's list of devices.
 */
export async function mayEnter({ userId, name, username, fresh, tokens }: Entry, isOwn = fresh): Promise<boolean> {
  const whose = whoseThings(userId, isOwn)
  const leavesGuest = whose === 'another' && isGuest() && hasAccount()
  if (whose === 'own' || (await mayLeaveFor(name || username, { isGuest: whose === 'guest', leavesGuest }))) return true
  void getDeviceId().then(({ id }) => removeDevice(id, { headers: { Authorization: `Bearer ${tokens.token}` } }))
  return false
}
