import { expect, test } from 'vitest'
import { useAccountStore } from '#/core/access/accountStore'
import type { SignInIdentity } from '#/core/signIn/identity'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { accountOf } from '../../../dev/server/routes/auth'
import { standInForTests } from '../../../dev/server/standInForTests'
import { getDeviceId } from './deviceId'
import { finishForgetting, forgetPhone, forgetPhoneLater } from './forgetPhone'
import { storeTokens } from './tokens'

const server = standInForTests()

const signIn = async (identity: SignInIdentity) => {
  await requestOtp(identity)
  expect(await verifyOtp(identity, '12345')).toMatchObject({ ok: true })
}

/** Removes a new account from this phone while the server can't be reached. Returns the phones on which the account is known. */
async function leaveOffline(identity: SignInIdentity) {
  const { world } = server.standIn
  await server.signIn()
  await signIn(identity)
  const { known } = accountOf(world, world.findUser(({ email }) => email === identity.value)!)
  expect(known.has((await getDeviceId()).id)).toBe(true)
  server.standIn.trouble({ on: 'DELETE /auth/devices/:id', drop: 'before', times: 3 })
  expect(await forgetPhone()).toBe(false)
  await forgetPhoneLater()
  await storeTokens()
  return known
}

test.each([
  ['later', false],
  ['later, with an expired token', true],
])('an account that was removed from this phone offline is removed on the server %s', async (_, isExpired) => {
  const known = await leaveOffline({ channel: 'email', value: `sara-${isExpired}@example.com` })
  if (isExpired) server.standIn.world.expireTokens()
  await finishForgetting()
  expect(known.size).toBe(0)
  server.standIn.calls.length = 0
  await finishForgetting()
  expect(server.standIn.calls).toEqual([])
})

test('a user who signs in again before that stays signed in', async () => {
  const mina: SignInIdentity = { channel: 'email', value: 'mina@example.com' }
  const known = await leaveOffline(mina)
  server.standIn.trouble({ on: 'DELETE /auth/devices/:id', status: 503, times: 3 })
  await signIn(mina)
  await finishForgetting()
  expect(known.size).toBe(1)
})

test('a ban of the removed account doesn’t concern the next user', async () => {
  await leaveOffline({ channel: 'email', value: 'omid@example.com' })
  for (const on of ['DELETE /auth/devices/:id', 'POST /auth/refresh'])
    server.standIn.trouble({ on, status: 401, body: { error: 'banned', reason: 'spam' } })
  await finishForgetting()
  expect(useAccountStore.getState().banned).toBeNull()
})
