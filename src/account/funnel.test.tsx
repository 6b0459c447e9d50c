import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { flushFunnel, trackFunnel } from './funnel'
import { startPresenceHeartbeat } from './presenceHeartbeat'

const { signIn } = claimStandIn()
const calls = vi.spyOn(window, 'fetch')
const sent = (path: string) => calls.mock.calls.filter(([address]) => String(address).endsWith(path))
const events = () => sent('/app/events').map(([, options]) => JSON.parse(String(options?.body)).events)

function setVisible(visible: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(!visible)
  document.dispatchEvent(new Event('visibilitychange'))
}

beforeAll(() => signIn())
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  setVisible(true)
  calls.mockClear()
})
afterEach(() => {
  vi.useRealTimers()
})

test('events are sent in batches of fifty at most', async () => {
  for (let k = 0; k < 60; k++) trackFunnel('step', String(k))
  await vi.advanceTimersByTimeAsync(4900)
  expect(events()).toEqual([])
  await vi.advanceTimersByTimeAsync(200)
  await vi.waitFor(() => expect(events()).toHaveLength(1))
  expect(events()[0]).toHaveLength(50)
  expect(events()[0][49]).toMatchObject({ name: 'step', key: '49' })
})

test('waiting events are sent once when the user signs out', async () => {
  trackFunnel('step')
  const at = Date.now()
  setVisible(false)
  await vi.waitFor(() => expect(events()).toEqual([[{ name: 'step', at }]]))
  await vi.advanceTimersByTimeAsync(10_000)
  flushFunnel()
  expect(events()).toHaveLength(1)
})

test('presence is reported every minute while the app is visible', async () => {
  startPresenceHeartbeat()
  startPresenceHeartbeat()
  await vi.waitFor(() => expect(sent('/me/presence')).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(120_000)
  await vi.waitFor(() => expect(sent('/me/presence')).toHaveLength(3))
  setVisible(false)
  await vi.advanceTimersByTimeAsync(300_000)
  expect(sent('/me/presence')).toHaveLength(3)
  setVisible(true)
  await vi.waitFor(() => expect(sent('/me/presence')).toHaveLength(4))
})
