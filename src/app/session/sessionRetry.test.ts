/*
 * Starts an app as a new guest while the server fails, and checks that the attempts go on until
 * the account is loaded, and then stop. The clock is simulated, so the test needn't wait for the
 * minutes between them.
 */
import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { startPhone } from '../../../dev/phones'
import { startStandIn } from '../../../dev/server/standIn'
import { startClock } from '../../../dev/walk/clock'
import { giveWholeApps } from '../../../dev/wholeApp'

giveWholeApps()

test('a guest’s start succeeds at last, even if the request after the new account fails, too', async () => {
  const phone = startPhone()
  const { advanceTime, waitFor, stop } = startClock(Date.UTC(2027, 0, 5, 8))
  const server = await startStandIn()
  server.standIn.trouble({ on: 'POST /auth/guest', status: 503, times: 6 })
  // These failures come after the guest's account has been created, so they test the retries of
  // the second stage.
  server.standIn.trouble({ on: 'GET /me', status: 503, times: 2 })
  const countsOf = await waitFor(
    phone.runOnPhone(async () => {
      const { buildSettings } = await import('#/core/build/buildSettings')
      // Has to happen before the guest enters, or the first requests would go to another address.
      Object.assign(buildSettings, { apiRoot: `${server.origin}/v1`, realtimeOrigin: server.origin })
      ;(await import('#/core/session/sessionStore')).useSessionStore.getState().enterAsGuest(null, null)
      const { keepSessionInSync } = await import('./sessionSync')
      keepSessionInSync()
      return (await import('#/account/countsStore')).useCountsStore.getState
    }),
  )
  await advanceTime(5 * MINUTE)
  const countReads = () => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === '/me').length
  const [counts, total] = [phone.runOnPhone(countsOf).counts, countReads()]
  await advanceTime(2 * MINUTE)
  const later = countReads()
  // Everything is stopped before the expectations, so a failed one leaves nothing running.
  phone.kill()
  stop()
  await server.stop()
  expect(counts).not.toBeNull()
  // Two failures and one success, which ends the repetition.
  expect([total, later]).toEqual([3, 3])
})
