import { getDeviceId } from '#/core/session/deviceId'
import { removeDevice } from '#/core/session/deviceSessionsApi'
import { mayLeaveFor } from '#/core/session/leaving'
import { hasAccount, isGuest, isMergedAccount, relateStoredData, useSessionStore } from '#/core/session/sessionStore'
import type { Entry } from './enterAccount'

/**
 * Whether the account in a sign-in response may replace the current one. `isOwn`: it belongs to the same user. If the user prefers to stay,
 * the new session is ended, because it would remain in that account's list of devices.
 */
export async function mayEnter(entry: Entry, isOwn = entry.fresh): Promise<boolean> {
  const { userId, name, username, identity } = entry
  const owner = relateStoredData(userId, isOwn)
  const { endedAt, known } = useSessionStore.getState()
  const wasGuest = isGuest() || (endedAt !== null && known?.guest)
  const leavesGuest = owner === 'another' && wasGuest && hasAccount()
  // Before a merger, the user was asked.
  if (owner === 'own' || isMergedAccount(identity)) return true
  if (await mayLeaveFor(name || username, { isGuest: owner === 'guest', leavesGuest })) return true
  endUnusedSession(entry)
  return false
}

/** Ends the session of a sign-in that the app doesn't complete. */
export const endUnusedSession = ({ tokens }: Entry): void =>
  void getDeviceId().then(({ id }) => removeDevice(id, { headers: { Authorization: `Bearer ${tokens.token}` } }))
