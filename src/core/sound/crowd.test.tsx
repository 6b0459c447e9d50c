/*
 * Checks the crowd's sounds in a real browser by spying on the start and stop methods of audio
 * sources, since the sound itself can't be compared. The recordings are told apart by their
 * buffers, and the scheduled times are read from the arguments of the calls. Settings such as the
 * performance mode and the crowd switch are shared by the tests, so a test that changes them sets
 * them back.
 */
import { afterEach, beforeAll, beforeEach, expect, type MockInstance, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setPerfMode } from '#/core/device/perfMode'
import { crowdSwell, playChant, startCrowdBed, stopChant, stopCrowdBed } from './crowd'
import { isAudioRunning, setCrowdEnabled } from './engine'
import { getSample, loadSample, soundPreloadProgress } from './samples'

let started: MockInstance<AudioBufferSourceNode['start']>
/**
 * Counts oscillators only: AudioBufferSourceNode has its own `start`, but shares the inherited
 * `stop` that is spied on below.
 */
let tones: MockInstance<AudioScheduledSourceNode['start']>
const stopped = vi.spyOn(AudioScheduledSourceNode.prototype, 'stop')

const getPlaying = (name: 'fb-crowd' | 'fb-chant') =>
  started.mock.calls.filter((_, call) => (started.mock.contexts[call] as AudioBufferSourceNode).buffer === getSample(name))

beforeAll(async () => {
  setPerfMode('full')
  // Browsers let audio run only after the user has done something on the page.
  await userEvent.keyboard('a')
  await vi.waitFor(() => expect(isAudioRunning()).toBe(true))
})
beforeEach(() => {
  started = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  tones = vi.spyOn(AudioScheduledSourceNode.prototype, 'start')
  stopped.mockClear()
})
afterEach(() => {
  stopCrowdBed(0)
  started.mockRestore()
  tones.mockRestore()
})

test('the crowd’s recordings are loaded only if it is on, and weak phones load no chant', () => {
  const total = () => soundPreloadProgress(['football-bed']).total
  setPerfMode('lite')
  expect(total()).toBe(1)
  setPerfMode('full')
  expect(total()).toBe(2)
  setCrowdEnabled(false)
  expect(total()).toBe(0)
  setCrowdEnabled(true)
})

test('a crowd that was stopped while its recording was loading stays silent', async () => {
  startCrowdBed()
  stopCrowdBed()
  await vi.waitFor(() => expect(getSample('fb-crowd')).not.toBeNull())
  expect(getPlaying('fb-crowd')).toHaveLength(0)
  startCrowdBed()
  // Opening the bed schedules two grains at once.
  expect(getPlaying('fb-crowd')).toHaveLength(2)
})

test('grains overlap by 0.9 s, and all end with the crowd', () => {
  startCrowdBed()
  const [first, second] = getPlaying('fb-crowd').map(([when]) => when!)
  const [firstEnd] = stopped.mock.calls.map(([when]) => when!)
  // A source stops 0.02 s after its grain has faded out, so that is subtracted first.
  expect(firstEnd! - 0.02 - second!).toBeCloseTo(0.9, 6)
  // The shortest grain lasts 2.6 s, and the next one starts 0.9 s before its end, so starts are at
  // least 1.7 s apart.
  expect(second! - first!).toBeGreaterThan(1.6)
  stopped.mockClear()
  stopCrowdBed(0.8)
  const now = (started.mock.contexts[0] as AudioNode).context.currentTime
  expect(stopped.mock.calls).toHaveLength(2)
  // The sources stop 0.05 s after the fade: 0.8 + 0.05 = 0.85.
  for (const [when] of stopped.mock.calls) expect(when! - now).toBeLessThan(0.9)
})

test('a chant needs the crowd and a strong phone, and there is only one at a time', async () => {
  void loadSample('fb-chant')
  await vi.waitFor(() => expect(getSample('fb-chant')).not.toBeNull())
  // Nothing may sound here, as no crowd has been started yet.
  playChant()
  startCrowdBed()
  setPerfMode('lite')
  playChant()
  expect(getPlaying('fb-chant')).toHaveLength(0)
  setPerfMode('full')
  playChant()
  playChant()
  expect(getPlaying('fb-chant')).toHaveLength(1)
  // two tones per drum, on every beat from 2 to 30
  expect(tones).toHaveBeenCalledTimes(58)
  stopped.mockClear()
  stopChant()
  // the singers, and three sources for each remaining drum
  expect(stopped).toHaveBeenCalledTimes(1 + 29 * 3)
  // A stopped chant makes room at once, even while it is still fading out.
  playChant()
  expect(getPlaying('fb-chant')).toHaveLength(2)
})

test('gets louder during a shot, unless the shot is very short', () => {
  crowdSwell(1)
  startCrowdBed()
  crowdSwell(0.2)
  // These two are the bed's grains; a swell adds a third source with the same recording.
  expect(getPlaying('fb-crowd')).toHaveLength(2)
  crowdSwell(1)
  expect(getPlaying('fb-crowd')).toHaveLength(3)
})

test('switching the crowd off stops it and keeps it silent', () => {
  startCrowdBed()
  stopped.mockClear()
  setCrowdEnabled(false)
  expect(stopped).toHaveBeenCalledTimes(2)
  // Does nothing while the crowd is off, so the count stays at the two grains from before.
  startCrowdBed()
  expect(getPlaying('fb-crowd')).toHaveLength(2)
  setCrowdEnabled(true)
})
