import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { claimPractice } from './claimPractice'

const server = standInForTests()

test('if the response is lost, the reward still arrives, and only once', async () => {
  const sara = server.standIn.world.addUser({ name: 'Sara' })
  await server.signIn(sara)
  const { coins } = holdingsOf(sara)
  // The server handles the request and pays, but its answer is dropped, so the wallet can only
  // catch up through a repeated request.
  server.standIn.trouble({ on: 'POST /games/football/practice', drop: 'after' })
  await claimPractice()
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins + 50))
  await claimPractice()
  expect(holdingsOf(sara).coins).toBe(coins + 50)
  expect(await claimPractice()).toEqual({ ok: false, why: 'none' })
})

test('a guest’s reward waits for their account', async () => {
  // Gives this test fresh modules. The imports below must come after it so that they share the
  // same new session and queue.
  vi.resetModules()
  const { claimPractice } = await import('./claimPractice')
  const { sendPurchases } = await import('#/rewards/purchases')
  const { useSessionStore } = await import('#/core/session/sessionStore')
  useSessionStore.getState().enterAsGuest(null, null)
  const later = { ok: false, why: 'later' }
  expect([await claimPractice(), await claimPractice()]).toEqual([later, later])
  const guest = await server.signIn()
  const { coins } = holdingsOf(guest)
  await vi.waitFor(() => expect(holdingsOf(guest).coins).toBe(coins + 50))
  // Sends whatever is still queued, so a duplicate from the second claim would show up in the
  // count.
  await sendPurchases()
  expect(server.standIn.calls.filter(({ path }) => path === '/games/football/practice')).toHaveLength(1)
})
