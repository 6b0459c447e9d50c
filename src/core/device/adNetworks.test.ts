import { afterEach, expect, test, vi } from 'vitest'
import { startOnPhone } from '../../../dev/shell/surroundings'

afterEach(() => void vi.useRealTimers())

test('a network that never answers shows no video', async () => {
  vi.useFakeTimers()
  const never = { delay: 1e9 }
  startOnPhone({ AdiveryAds: { play: never, preload: never }, TapsellAds: null })
  const { adsAvailable, playAd, preloadAd } = await import('./adNetworks')
  expect([adsAvailable(), adsAvailable('tapsell')]).toEqual([true, false])
  const answers = Promise.all([preloadAd('a'), playAd('a'), playAd('a', true, 'tapsell')])
  await vi.advanceTimersByTimeAsync(100_000)
  expect(await answers).toEqual([false, { completed: false, reason: 'timeout' }, { completed: false, reason: 'no-plugin' }])
})

test('each network gets the placement under its own name', async () => {
  const shell = startOnPhone({ TapsellAds: { preload: { answer: { ready: true } }, play: { answer: { completed: false } } } })
  const { playAd, preloadAd } = await import('./adNetworks')
  expect(await preloadAd('z1', true, 'tapsell')).toBe(true)
  expect(await playAd('z1', false, 'tapsell')).toEqual({ completed: false })
  expect(shell.calls.map(({ options }) => options)).toEqual([
    { zoneId: 'z1', rewarded: true },
    { zoneId: 'z1', rewarded: false },
  ])
})
