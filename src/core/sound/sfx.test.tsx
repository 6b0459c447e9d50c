/*
 * Plays effects in a real browser and listens through spies on `start` instead of checking audio
 * output. The page's audio clock is replaced by `now`, so the tests decide how much time lies
 * between two sounds. The mocks are renewed for each test, but loaded recordings, sound switches
 * and the times of the last plays stay in the modules. A test that changes a switch therefore has
 * to set it back, and a test of a missing recording needs one that no earlier test has loaded.
 */
import { afterEach, beforeAll, beforeEach, expect, type MockInstance, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setPerfMode } from '#/core/device/perfMode'
import { SECOND } from '#/lib/time'
import { startCrowdBed, stopCrowdBed } from './crowd'
import { isAudioRunning, setSoundCategory, setSoundEnabled } from './engine'
import { getSample, loadSample, preloadSoundGroups, soundPreloadProgress } from './samples'
import { playSfx, type SfxName } from './sfx'
import { type SampleName, SOUND_SAMPLES } from './soundSamples'

/** The audio clock, which only the tests change. */
let now = 1000
/**
 * Recordings don't show up here, because `AudioBufferSourceNode` has a `start` of its own.
 */
let tones: MockInstance
let recordings: MockInstance<AudioBufferSourceNode['start']>

// Browsers let audio run only after a user gesture, which the key press provides.
beforeAll(async () => {
  setPerfMode('full')
  await userEvent.keyboard('a')
  await vi.waitFor(() => expect(isAudioRunning()).toBe(true))
})
beforeEach(() => {
  // The times that `playSfx` remembers outlast a test. A jump of 100 s keeps them from suppressing
  // the next test's sounds.
  now += 100
  vi.spyOn(BaseAudioContext.prototype, 'currentTime', 'get').mockImplementation(() => now)
  tones = vi.spyOn(AudioScheduledSourceNode.prototype, 'start')
  recordings = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  document.dispatchEvent(new Event('visibilitychange')) // the clock stands still, so earlier voices never end by themselves
})
afterEach(() => {
  vi.restoreAllMocks()
})

/** Sounds are created after the next paint. */
const waitForPaint = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
/**
 * One effect can start several sources, so callers compare counts and don't expect exactly one
 * more.
 */
const countStarted = () => tones.mock.calls.length + recordings.mock.calls.length

/** Plays the effect, and returns whether it makes a sound. */
async function canHear(name: SfxName, after = 10): Promise<boolean> {
  // `after` is in seconds. The default of 10 keeps a request clear of the previous one.
  now += after
  const before = countStarted()
  playSfx(name)
  // `playSfx` creates nothing before the next paint, so counting right away would find no change.
  await waitForPaint()
  return countStarted() > before
}
/**
 * Noise bursts are buffer sources too. Their buffer belongs to no sample, so they appear as
 * undefined.
 */
const getPlayed = (): (SampleName | undefined)[] =>
  recordings.mock.contexts.map((source) =>
    (Object.keys(SOUND_SAMPLES) as SampleName[]).find((name) => getSample(name) === (source as AudioBufferSourceNode).buffer),
  )

test('the result of a tap is visible before its sound is created', async () => {
  playSfx('dice-roll')
  expect(countStarted()).toBe(0)
  await waitForPaint()
  expect(countStarted()).toBeGreaterThan(0)
})

test('quick repetitions play only once', async () => {
  // The requests come at 0, 0.03 and 0.08 s. The rejected one doesn't update the last play time,
  // so the third is measured from the first, and passes with 80 ms.
  expect([await canHear('tap'), await canHear('tap', 0.03), await canHear('tap', 0.05)]).toEqual([true, false, true])
})

test('each category can be switched off separately, and all at once', async () => {
  setSoundCategory('game', false)
  expect([await canHear('coin'), await canHear('tap'), await canHear('match')]).toEqual([false, true, true])
  // Reactions at a table belong to both games and people.
  expect(await canHear('message')).toBe(false)
  // Switched on again first, so that the silence of `coin` below can come only from the main
  // switch.
  setSoundCategory('game', true)
  setSoundEnabled(false)
  expect([await canHear('coin'), await canHear('tap')]).toEqual([false, false])
  setSoundEnabled(true)
  expect(await canHear('coin')).toBe(true)
})

test('a hidden page is silent, and a sound requested there doesn’t delay the next one', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  expect(await canHear('tap')).toBe(false)
  hidden.mockReturnValue(false)
  // No time has passed since the hidden request. This plays only because `playSfx` checks
  // `document.hidden` before it stores the time.
  expect(await canHear('tap', 0)).toBe(true)
  playSfx('coin')
  // Hidden between the request and the paint, which the second check in `playSfx` has to catch.
  hidden.mockReturnValue(true)
  const before = countStarted()
  await waitForPaint()
  expect(countStarted()).toBe(before)
})

test('while the audio clock stands still, sounds play only if a touch is about to start it', async () => {
  // Audio that was resumed less than a second ago is about to start, too.
  vi.spyOn(performance, 'now').mockReturnValue(performance.now() + SECOND)
  vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('suspended')
  const touched = vi.spyOn(UserActivation.prototype, 'isActive', 'get').mockReturnValue(false)
  expect(await canHear('message')).toBe(false)
  // Apart from the 10 s that `canHear` adds, this is the only difference between the two requests.
  touched.mockReturnValue(true)
  expect(await canHear('message')).toBe(true)
})

test('an unknown name plays nothing', async () => {
  expect(await canHear('thunder' as SfxName)).toBe(false)
  // An inherited name can find a function instead of a recipe. It has no `play`, so the optional
  // call does nothing.
  expect(await canHear('toString' as SfxName)).toBe(false)
})

test('pawns of different seats have different pitches', async () => {
  // Volumes are set with the same method, so the expected pitch is only one of many values. 293.66
  // Hz lowered by five semitones is 220 Hz, and a knock starts at 1.55 times that, about 341 Hz.
  const pitch = vi.spyOn(AudioParam.prototype, 'setValueAtTime')
  playSfx('timeout', { seat: 5 })
  await waitForPaint()
  // five semitones below D4
  expect(pitch.mock.calls.map(([value]) => value)).toContainEqual(expect.closeTo(293.66 * 2 ** (-5 / 12) * 1.55, 6))
})

test('a missing recording is requested once, and its replacement plays every time', async () => {
  const fetched = vi.spyOn(window, 'fetch').mockResolvedValue(new Response('', { status: 404 }))
  expect(await canHear('whistle')).toBe(true)
  // A failed file counts as ready, so this waits until the 404 has been handled.
  await vi.waitFor(() => expect(soundPreloadProgress(['football']).ready).toBe(1))
  expect(await canHear('whistle')).toBe(true)
  expect(fetched).toHaveBeenCalledTimes(1)
  // `playWhistle` starts at most four oscillators, three tones and the pea, so more than four
  // means that it played twice.
  expect(tones.mock.calls.length).toBeGreaterThan(4)
})

test('a sheet is silent until its recording has loaded', async () => {
  expect(await canHear('sheet-open')).toBe(false)
  await vi.waitFor(() => expect(getSample('slide-up')).not.toBeNull())
  expect(await canHear('sheet-open')).toBe(true)
  expect(getPlayed()).toEqual(['slide-up'])
})

test('every third tick of the wheel sounds different', async () => {
  preloadSoundGroups(['wheel'])
  // The group has two ticks and the stop sound.
  await vi.waitFor(() => expect(soundPreloadProgress(['wheel'])).toEqual({ ready: 3, total: 3 }))
  for (let k = 0; k < 6; k++) await canHear('wheel-tick', 0.03)
  expect(getPlayed()).toEqual(['tick-1', 'tick-2', 'tick-2', 'tick-1', 'tick-2', 'tick-2'])
})

test('a recording plays from its attack to its stop time', async () => {
  await loadSample('vs')
  playSfx('vs')
  await waitForPaint()
  // `playSfx` adds 0.01 s to the clock. The last value is the length, 3.6 - 0.153 = 3.447 s.
  expect(recordings.mock.calls).toEqual([[now + 0.01, 0.153, expect.closeTo(3.447, 9)]])
})

test('recordings loaded while sound is off are decoded later, and no loading screen waits for them', async () => {
  setSoundEnabled(false)
  preloadSoundGroups(['shop'])
  await vi.waitFor(() => expect(soundPreloadProgress(['shop'])).toEqual({ ready: 1, total: 1 }))
  // Without an audio context, the file is kept as bytes. It counts as ready, but can't be played.
  expect(getSample('buy')).toBeNull()
  setSoundEnabled(true)
  await vi.waitFor(() => expect(isAudioRunning()).toBe(true))
  playSfx('buy')
  await vi.waitFor(() => expect(getSample('buy')).not.toBeNull())
})

test('the crowd starts by itself when its recording has loaded', async () => {
  startCrowdBed()
  expect(getPlayed()).toEqual([])
  await vi.waitFor(() => expect(getPlayed()).toEqual(['fb-crowd', 'fb-crowd']))
  stopCrowdBed()
})
