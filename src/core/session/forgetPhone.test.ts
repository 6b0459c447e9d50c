import { expect, test } from 'vitest'
import { useAccountStore } from '#/core/access/accountStore'
import type { SignInIdentity } from '#/core/signIn/identity'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { accountOf } from '../../../dev/server/routes/auth'
import { standInForTests } from '../../../dev/server/standInForTests'
import { getDeviceId } from './deviceId'
import { logout } from './deviceSessionsApi'
import { endSessionLater, finishForgetting, forgetPhone } from './forgetPhone'
import { storeTokens } from './tokens'

const server = standInForTests()

const signIn = async (identity: SignInIdentity) => {
  await requestOtp(identity)
  expect(await verifyOtp(identity, '12345')).toMatchObject({ ok: true })
}

/** Leaves a new account while the server can't be reached. Returns the phones of the account. */
async function leaveOffline(identity: SignInIdentity, onlySignsOut = false) {
  const { world } = server.standIn
  await server.signIn()
  await signIn(identity)
  const account = accountOf(world, world.findUser(({ email }) => email === identity.value)!)
  const { id } = await getDeviceId()
  // Makes sure that the phone is in both lists at first, since otherwise the zeros expected later
  // would prove nothing.
  expect([account.known.has(id), account.devices.has(id)]).toEqual([true, true])
  server.standIn.trouble({ on: onlySignsOut ? 'POST /auth/logout' : 'DELETE /auth/devices/:id', drop: 'before', times: 3 })
  expect(await (onlySignsOut ? logout() : forgetPhone())).toBe(false)
  // This has to come before `storeTokens()`, because it copies the tokens and the user id of the
  // current session.
  await endSessionLater(onlySignsOut)
  await storeTokens()
  return account
}

test.each([
  ['removed from this phone', false, false],
  ['removed from this phone', false, true],
  ['signed out', true, false],
  ['signed out', true, true],
])('an account that was %s offline leaves the phone later (stays known: %s, expired token: %s)', async (_, onlySignsOut, isExpired) => {
  const { devices, known } = await leaveOffline({ channel: 'email', value: `sara-${isExpired}@example.com` }, onlySignsOut)
  // The first request then fails with 401, so `finishForgetting` must fetch new tokens with the
  // stored refresh token and try again.
  if (isExpired) server.standIn.world.expireTokens()
  await finishForgetting()
  // Signing out keeps the phone known, so `known` has 1 entry in that case and 0 after a removal.
  expect([devices.size, known.size]).toEqual([0, Number(onlySignsOut)])
  server.standIn.calls.length = 0
  // The stored entry was removed after the success, so a second run finds nothing to do and sends
  // no request.
  await finishForgetting()
  expect(server.standIn.calls).toEqual([])
})

test('a user who signs in again before that doesn’t wait for it, and stays signed in', async () => {
  const mina: SignInIdentity = { channel: 'email', value: 'mina@example.com' }
  const { known } = await leaveOffline(mina)
  server.standIn.calls.length = 0
  await signIn(mina)
  // Signing in neither starts the pending removal nor waits for one, so only its own two requests
  // appear.
  expect(server.standIn.calls.map(({ path }) => path)).toEqual(['/auth/otp/request', '/auth/otp/verify'])
  await finishForgetting()
  // The stored user id is now that of the current account, so the entry is dropped without a
  // request. Sending it would remove the phone from the account in use.
  expect(known.size).toBe(1)
})

test('a ban of the removed account doesn’t concern the next user', async () => {
  await leaveOffline({ channel: 'email', value: 'omid@example.com' })
  // Both requests are refused, because a 401 for the removal leads to a token refresh, whose
  // answer also reports the ban.
  for (const on of ['DELETE /auth/devices/:id', 'POST /auth/refresh'])
    server.standIn.trouble({ on, status: 401, body: { error: 'banned', reason: 'spam' } })
  await finishForgetting()
  expect(useAccountStore.getState().banned).toBeNull()
})
