/*
 * Runs the ad functions against a simulated phone whose plugins answer with a set result after a
 * set delay. Each test sets up the phone before it imports the module, and reads the outcome or
 * the recorded calls. Where time matters, fake timers are installed first, so that minutes pass at
 * once.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { startOnPhone } from '../../../dev/shell/surroundings'

afterEach(() => void vi.useRealTimers())

test('a network that never responds shows no video', async () => {
  vi.useFakeTimers()
  const never = { delay: 1e9 }
  startOnPhone({ AdiveryAds: { play: never, preload: never }, TapsellAds: null })
  const { adsAvailable, playAd, preloadAd } = await import('./adNetworks')
  expect([adsAvailable(), adsAvailable('tapsell')]).toEqual([true, false])
  // The first two calls wait for their limits of 15 and 100 seconds, which the next line covers
  // exactly. The third returns at once, because its plugin is null.
  const answers = Promise.all([preloadAd('a'), playAd('a'), playAd('a', true, 'tapsell')])
  await vi.advanceTimersByTimeAsync(100_000)
  expect(await answers).toEqual([false, { completed: false, reason: 'timeout' }, { completed: false, reason: 'no-plugin' }])
})

test('each network gets its own name of the placement', async () => {
  const shell = startOnPhone({ TapsellAds: { preload: { answer: { ready: true } }, play: { answer: { completed: false } } } })
  const { playAd, preloadAd } = await import('./adNetworks')
  expect(await preloadAd('z1', true, 'tapsell')).toBe(true)
  expect(await playAd('z1', false, 'tapsell')).toEqual({ completed: false })
  expect(shell.calls.map(({ options }) => options)).toEqual([
    { zoneId: 'z1', rewarded: true },
    { zoneId: 'z1', rewarded: false },
  ])
})

test('a video that was interrupted by a phone call still counts when it ends', async () => {
  vi.useFakeTimers()
  // Stands in for `document`: the test can set `hidden` and send the event by hand.
  const page = Object.assign(new EventTarget(), { hidden: false })
  const shell = startOnPhone({ AdiveryAds: { play: { answer: { completed: true }, delay: 180_000 } } })
  vi.stubGlobal('document', page)
  const { playAd } = await import('./adNetworks')
  const answer = playAd('a')
  await vi.advanceTimersByTimeAsync(10_000)
  page.hidden = true
  page.dispatchEvent(new Event('visibilitychange'))
  // The video takes 10 + 160 + 10 = 180 seconds, more than the limit of 100. Only the 20 seconds
  // in the foreground count.
  await vi.advanceTimersByTimeAsync(160_000)
  page.hidden = false
  page.dispatchEvent(new Event('visibilitychange'))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await answer).toEqual({ completed: true })
  expect(shell.calls).toHaveLength(1)
})
