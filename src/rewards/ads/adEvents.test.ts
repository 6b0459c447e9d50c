import { afterEach, expect, test, vi } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'

const server = standInForTests()
afterEach(() => vi.unstubAllEnvs())

test.each([
  ['bazaar', 'bazaar'],
  ['telegram', 'direct'],
  ['', 'direct'],
])('a video seen in a build for "%s" counts for the market "%s"', async (channel, market) => {
  vi.stubEnv('VITE_CHANNEL', channel)
  vi.resetModules()
  await server.signIn()
  const { flushAdEvents, recordAdEvent } = await import('./adEvents')
  recordAdEvent('wheel', 'complete', 'house')
  expect(await flushAdEvents()).toBe(true)
  expect(server.standIn.calls.at(-1)?.body).toMatchObject({ market, events: [{ slot: 'wheel', kind: 'complete' }] })
})
