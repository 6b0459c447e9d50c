import { afterEach, expect, test, vi } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'

const server = standInForTests()
afterEach(() => vi.unstubAllEnvs())

test('a video for coins is paid once, even if the response to its report was lost', async () => {
  const user = await server.signIn({ me: { coins: 100 } })
  const [{ flushAdEvents, recordAdEvent }, { useWalletStore }] = await Promise.all([import('./adEvents'), import('../walletStore')])
  server.standIn.trouble({ on: 'POST /ads/events', drop: 'after' })
  recordAdEvent('shop.freecoins', 'complete', 'adivery')
  expect(await flushAdEvents()).toBe(true)
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(150))
  expect(user.me.coins).toBe(150)
})

test.each([
  ['bazaar', 'bazaar'],
  ['telegram', 'direct'],
  ['', 'direct'],
])('a video watched in a build for "%s" is reported for the market "%s"', async (channel, market) => {
  vi.stubEnv('VITE_CHANNEL', channel)
  vi.resetModules()
  await server.signIn()
  const { flushAdEvents, recordAdEvent } = await import('./adEvents')
  recordAdEvent('wheel', 'complete', 'house')
  expect(await flushAdEvents()).toBe(true)
  expect(server.standIn.calls.at(-1)?.body).toMatchObject({ market, events: [{ slot: 'wheel', kind: 'complete' }] })
})
