/*
 * Tests securityApi against a scripted server without any user interface, mainly what survives a
 * lost response or a restart. `startApp` loads fresh copies of the modules, so variables such as
 * `refused` start over, while stored data such as the key remains. Results are compared with the
 * server's own records, read through `accountOf`.
 */
import { expect, test, vi } from 'vitest'
import { accountOf } from '../../../../dev/server/routes/auth'
import { standInForTests } from '../../../../dev/server/standInForTests'

const server = standInForTests()

async function startApp(id?: number) {
  // Must come before the imports below, which would otherwise return the modules already loaded.
  vi.resetModules()
  // An id continues with the same account after a restart. Without one, the lookup of 0 is
  // expected to find nobody, and a new user is added.
  const user = server.standIn.world.users.get(id ?? 0) ?? server.standIn.world.addUser()
  await server.signIn(user)
  return { user, ...(await import('./securityApi')), ...(await import('#/core/session/deviceSessionsApi')) }
}

test.each([
  ['the next attempt', false],
  ['an attempt after a restart', true],
])('if the response with the recovery codes is lost, %s returns the same codes', async (_, restarts) => {
  const { user, setupTotp, ...first } = await startApp()
  await setupTotp()
  server.standIn.trouble({ on: 'POST /me/totp/confirm', drop: 'after', times: 3 })
  expect(await first.confirmTotp('123450')).toEqual({ ok: false, why: 'offline', isUnsure: true })
  const { confirmTotp, useTotpConfirmation } = restarts ? await startApp(user.id) : first
  expect(useTotpConfirmation.getState().unanswered).not.toBeNull()
  // Read before the second attempt, so that the last check notices if that attempt replaced the
  // codes.
  const { recovery } = accountOf(server.standIn.world, user)
  const made = await confirmTotp('123451')
  expect(made).toMatchObject({ ok: true, security: { totp: true } })
  expect(made.ok && made.codes).toEqual(accountOf(server.standIn.world, user).recovery)
  // Codes that the user may have written down stay valid.
  expect(made.ok && made.codes).toEqual(recovery)
})

test('after a restart, the key that the user has just added to their authenticator app still counts', async () => {
  const first = await startApp()
  const key = await first.setupTotp()
  const next = await startApp(first.user.id)
  // The stored key is less than ten minutes old and hasn't been refused, so no new one is
  // requested.
  expect(await next.setupTotp()).toEqual(key)
  expect(await next.confirmTotp('999999')).toMatchObject({ why: 'wrong' })
  const last = await startApp(first.user.id)
  // The restart has cleared `refused`, so even a key that got a wrong code is returned again.
  expect(await last.setupTotp()).toEqual(key)
  // Another phone may have replaced the key, so a user who opens the sheet again after a wrong code gets a new one.
  expect(await last.confirmTotp('999999')).toMatchObject({ why: 'wrong' })
  expect(await last.setupTotp()).not.toEqual(key)
})

test('a lost response about an earlier secret doesn’t affect the next one', async () => {
  const { user, setupTotp, confirmTotp, disableTotp } = await startApp()
  await setupTotp()
  server.standIn.trouble({ on: 'POST /me/totp/confirm', drop: 'after', times: 3 })
  await confirmTotp('123450')
  await disableTotp('123451')
  // Setting up again clears `unanswered`. Otherwise the next confirmation would repeat the old
  // idempotency key and could get the response about the earlier secret.
  await setupTotp()
  const made = await confirmTotp('123452')
  const { totp, recovery } = accountOf(server.standIn.world, user)
  expect([made.ok && made.codes, totp?.on]).toEqual([recovery, true])
})

test('removing a device that has already signed out succeeds, and without a response it fails', async () => {
  const { removeDevice } = await startApp()
  expect(await removeDevice('sold')).toEqual({ ok: true })
  server.standIn.trouble({ on: 'DELETE /auth/devices/:id', status: 503, times: 3 })
  expect(await removeDevice('sold')).toMatchObject({ ok: false })
})

test('this phone is marked in the list, even before the server knows its id', async () => {
  const { user, listDevices } = await startApp()
  // Imported after `startApp`, so that it is the same copy of the module that securityApi uses.
  const { getDeviceId } = await import('#/core/session/deviceId')
  const { id } = await getDeviceId()
  const device = (device_id: string) => ({ device_id, platform: 'android', model: null, app_version: null, last_seen_at: 1 })
  // The entries carry no mark for the current device, so it must come from comparing ids in the
  // app.
  accountOf(server.standIn.world, user).devices = new Map([id, 'another'].map((name) => [name, device(name)]))
  expect((await listDevices())?.map(({ deviceId, current }) => [deviceId, current])).toEqual([
    [id, true],
    ['another', false],
  ])
})

test('a response that was requested before a password was set or a device was signed out doesn’t undo that', async () => {
  const { user, fetchSecurity, setPassword, listDevices, removeDevice } = await startApp()
  const device = { device_id: 'sold', platform: 'android', model: null, app_version: null, last_seen_at: 1 }
  accountOf(server.standIn.world, user).devices = new Map([['sold', device]])
  const holds = ['GET /me', 'GET /auth/devices'].map((call) => server.standIn.hold(call))
  const reading = Promise.all([fetchSecurity(), listDevices()])
  // Both reads must have reached the server before the writes start, or they wouldn't be outdated.
  await Promise.all(holds.map(({ reached }) => reached))
  expect([await setPassword('correct horse'), await removeDevice('sold')]).toMatchObject([{ ok: true }, { ok: true }])
  for (const letGo of holds) letGo()
  // The late responses must neither bring back the removed device nor hide the new password.
  expect(await reading).toMatchObject([{ password: true }, []])
})
