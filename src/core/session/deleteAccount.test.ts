import { expect, onTestFinished, test, vi } from 'vitest'
import { passwordLogin } from '#/core/signIn/signInApi'
import { giveLocalStorage } from '../../../dev/localStorage'
import { standInForTests } from '../../../dev/server/standInForTests'
import { deleteAccount, wasDeleted } from './deleteAccount'
import { storeTokens } from './tokens'

const server = standInForTests()
const DELETE = 'POST /me/delete'

test('an account is gone even if the response to its deletion was lost', async () => {
  const { world } = server.standIn
  const user = await server.signIn()
  // The server has already deleted the account when its response is lost, so `deleteAccount` must
  // resolve instead of throwing.
  server.standIn.trouble({ on: DELETE, drop: 'after' })
  await deleteAccount('found', '')
  expect(world.users.has(user.id)).toBe(false)
})

test('only the owner can restore the account, with their password', async () => {
  const { world } = server.standIn
  const user = await server.signIn(world.addUser({ username: 'sara_r', password: 'night sky' }))
  await deleteAccount('found', '')
  expect(await passwordLogin('sara_r', 'night train')).toMatchObject({ ok: false, why: 'invalid' })
  // The failed attempt must not have restored the account. The correct password then brings back
  // the same user id.
  expect(world.users.has(user.id)).toBe(false)
  expect(await passwordLogin('sara_r', 'night sky')).toMatchObject({ ok: true, userId: String(user.id) })
})

test('an expired session doesn’t count as a deletion', async () => {
  const { world } = server.standIn
  const user = await server.signIn()
  // The session is gone here too, but no response was lost, so the 401 is passed on to the caller.
  world.revoke(({ userId }) => userId === user.id)
  await expect(deleteAccount('found', '')).rejects.toMatchObject({ status: 401 })
  expect(world.users.has(user.id)).toBe(true)
})

test('an attempt without a network doesn’t count as a deletion', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  giveLocalStorage()
  await server.signIn()
  server.standIn.trouble({ on: DELETE, drop: 'before' })
  vi.stubGlobal('navigator', { onLine: false })
  await expect(deleteAccount('found', '')).rejects.toThrow('offline')
  vi.stubGlobal('navigator', { onLine: true })
  await storeTokens()
  // `wasDeleted` needs both the stored entry and a missing session, so an entry left behind by the
  // offline attempt would give true here.
  expect(wasDeleted()).toBe(false)
})

test('a failed token refresh doesn’t count as a deletion', async () => {
  const { world } = server.standIn
  const user = await server.signIn()
  world.expireTokens()
  server.standIn.trouble({ on: DELETE, drop: 'before' })
  // The session survives a refresh that fails with 503, which is how this 401 differs from that of
  // a completed deletion.
  server.standIn.trouble({ on: 'POST /auth/refresh', status: 503 })
  await expect(deleteAccount('found', '')).rejects.toMatchObject({ status: 401 })
  expect(world.users.has(user.id)).toBe(true)
})
