import { afterEach, expect, test, vi } from 'vitest'
import { MINUTE } from '#/lib/time'
import { startOnPhone } from '../../../dev/shell/surroundings'

afterEach(() => void vi.unstubAllEnvs())

test('a reward waits for the first ad network that has a video, and plays that one', async () => {
  vi.stubEnv('VITE_TAPSELL_REWARDED', 'zone')
  startOnPhone({
    AdiveryAds: { preload: { answer: { ready: true }, delay: MINUTE } },
    TapsellAds: { preload: { answer: { ready: true } } },
  })
  const { playableUnits, preloadRewarded } = await import('./adUnits')
  expect(playableUnits().map(({ network }) => network)).toEqual(['adivery', 'tapsell'])
  expect(await preloadRewarded()).toBe(true)
  expect(playableUnits().map(({ network }) => network)).toEqual(['tapsell', 'adivery'])
})

test('if no ad network has a video, none is ready', async () => {
  startOnPhone({ AdiveryAds: { preload: { answer: { ready: false } } } })
  const { preloadRewarded } = await import('./adUnits')
  expect(await preloadRewarded()).toBe(false)
})
