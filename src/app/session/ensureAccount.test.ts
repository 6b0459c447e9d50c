import { expect, test, vi } from 'vitest'
import { enterAsGuest, useSignInFlow } from '#/account/signIn/signInFlow'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { buildSettings } from '#/core/build/buildSettings'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { storeTokens } from '#/core/session/tokens'
import { standInForTests } from '../../../dev/server/standInForTests'
import { ensureAccount } from './ensureAccount'

const server = standInForTests()

test('a guest gets the account whose response was lost, but not one that somebody has left on the phone', async () => {
  const { standIn, origin } = server
  buildSettings.apiRoot = `${origin}/v1`
  standIn.trouble({ on: 'POST /auth/guest', drop: 'after', times: 3 })
  await enterAsGuest()
  expect(useSessionStore.getState().userId).toBeNull()
  standIn.endTroubles()
  expect(await ensureAccount()).toBe(true)
  const { userId, username } = useSessionStore.getState()
  expect(standIn.world.users.get(Number(userId))?.guest).toBe(true)

  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  // Without a network.
  useSessionStore.getState().enterAsGuest(null, null)
  expect(await ensureAccount()).toBe(false)
  await expect.poll(() => useSignInPromptStore.getState().open).toBe(true)
  expect(useSignInFlow.getState()).toMatchObject({ identityError: 'auth.guest.exists', guest: { masked: username } })
  expect(useSessionStore.getState().userId).toBeNull()
})

async function startApp() {
  vi.resetModules()
  ;(await import('#/core/build/buildSettings')).buildSettings.apiRoot = `${server.origin}/v1`
  return { ...(await import('./ensureAccount')), ...(await import('#/account/signIn/signInFlow')) }
}

test.each([
  ['a new phone', null],
  ['a phone from which somebody else has signed out', '7'],
])('on %s, a guest whose response was lost gets that account without a question, also after a restart', async (_, left) => {
  if (left) localStorage.setItem('kv.left', left)
  localStorage.setItem('kv.device', `phone-${left}`)
  const first = await startApp()
  server.standIn.trouble({ on: 'POST /auth/guest', drop: 'after', times: 9 })
  await first.enterAsGuest()
  server.standIn.endTroubles()
  const restarted = await startApp()
  expect(await restarted.ensureAccount()).toBe(true)
})

test('if the phone ends the app before the new account is stored, the next tap opens it without a question', async () => {
  localStorage.setItem('kv.device', 'phone-9')
  await startApp()
  const { signInGuest } = await import('#/core/signIn/signInApi')
  await signInGuest(() => {
    throw new Error('the app has ended')
  })
  const restarted = await startApp()
  await restarted.enterAsGuest()
  expect(restarted.useSignInFlow.getState().identityError).toBeNull()
  expect(await restarted.ensureAccount()).toBe(true)
})
