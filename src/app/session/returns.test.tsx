/*
 * Simulates returns to the app after absences of different lengths, and counts the requests for
 * leagues as a sign that the lists were read again. Before each return, the bio changes on the
 * server, so its arrival proves that the account was reloaded.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { useProfileStore } from '#/account/profileStore'
import { serverDayStart } from '#/core/clock/serverDay'
import { apiRequest } from '#/core/net/request/apiClient'
import { refreshMe } from '#/core/session/resync'
import { DAY, HOUR, MINUTE } from '#/lib/time'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { keepSessionInSync, syncSession } from './sessionSync'

// Otherwise, the responses would correct the simulated date.
vi.mock('#/core/clock/serverClock', async (load) => ({ ...(await load<object>()), noteServerTime: () => {}, noteDeadline: () => {} }))

const { signIn } = claimStandIn()

test('a return after some minutes reloads the account, after an hour also lists, and on another day everything once', async () => {
  await signIn()
  onTestFinished(keepSessionInSync())
  const fetchSpy = vi.spyOn(window, 'fetch')
  onTestFinished(() => {
    vi.useRealTimers()
    fetchSpy.mockRestore()
  })
  const listReads = () => fetchSpy.mock.calls.filter(([address]) => String(address).endsWith('/leagues')).length
  await syncSession()
  await vi.waitFor(() => expect(listReads()).toBe(1))
  const now = Date.now()
  // A new day would reload everything, so shortly before midnight the clock is set back.
  const direction = serverDayStart(now + 2 * HOUR) === serverDayStart(now) ? 1 : -1
  // `ms` counts from the fixed `now`, not from the previous return: the second return comes 90 − 4
  // = 86 minutes after the first. Its 90 minutes also stay within the two hours for which
  // `direction` rules out a new day.
  async function returnAfter(ms: number, bio: string): Promise<void> {
    // On another phone.
    await apiRequest('/me/profile', { method: 'PATCH', json: { bio }, fireAndForget: true })
    // Only `Date` is simulated, so timers and responses go on in real time.
    vi.useFakeTimers({ toFake: ['Date'], now: now + direction * ms })
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.waitFor(() => expect(useProfileStore.getState().bio).toBe(bio))
  }
  await returnAfter(4 * MINUTE, 'Hi')
  expect(listReads()).toBe(1)
  await returnAfter(1.5 * HOUR, 'Hello')
  await vi.waitFor(() => expect(listReads()).toBe(2))
  await returnAfter(2 * DAY, 'Good morning')
  // By then, a second response would have arrived.
  await refreshMe()
  expect(listReads()).toBe(4)
})
