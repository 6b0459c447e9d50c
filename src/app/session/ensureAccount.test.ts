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

test('a guest whose response was lost gets that account without a question, also after a restart', async () => {
  const { standIn, origin } = server
  const startApp = async () => {
    vi.resetModules()
    ;(await import('#/core/build/buildSettings')).buildSettings.apiRoot = `${origin}/v1`
    return import('./ensureAccount')
  }
  await startApp()
  standIn.trouble({ on: 'POST /auth/guest', drop: 'after', times: 9 })
  await (await import('#/account/signIn/signInFlow')).enterAsGuest()
  standIn.endTroubles()
  const restarted = await startApp()
  expect(await restarted.ensureAccount()).toBe(true)
})
