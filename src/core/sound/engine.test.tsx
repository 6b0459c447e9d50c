/*
 * Exercises the one audio graph that the engine keeps at module level, in a real browser with real
 * audio. The tests share that state and depend on their order: the first one needs a page without
 * a mixer, its key press creates the mixer, and the later ones reuse the same context. Spies on
 * the Web Audio prototypes count how many sources start and when the context is resumed or
 * suspended. Page visibility is simulated, which also empties the engine's set of playing voices
 * between bursts.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { setPerfMode } from '#/core/device/perfMode'
import { MINUTE } from '#/lib/time'
import { canPlayNow, getAudioContext, getAudioOut, getMixer, isAudioRunning, setSoundEnabled, setSoundVolume, unlockAudio } from './engine'
import { playBlip, playKnock } from './voices'

afterEach(() => vi.restoreAllMocks())

function pageHides(hidden: boolean): void {
  // The mocked getter alone changes nothing. The engine reads it when the event arrives and again
  // at each attempt to resume.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
  document.dispatchEvent(new Event('visibilitychange'))
}
/** Resolves when all these sources have ended, however long a busy machine takes. */
const heardOut = (...starts: { mock: { contexts: unknown[] } }[]) =>
  Promise.all(
    starts.flatMap(({ mock }) =>
      mock.contexts.map((source) => new Promise((done) => (source as EventTarget).addEventListener('ended', done))),
    ),
  )

test('the first touch or key starts the audio, and nothing before it does', async () => {
  unlockAudio()
  expect(getAudioOut()).toBeNull()
  await userEvent.keyboard('a')
  await vi.waitFor(() => expect(isAudioRunning()).toBe(true))
})

test('the audio starts when the finger is lifted, because platforms refuse it earlier', () => {
  // With a running context, `resumeContext` would return before it calls `resume`.
  vi.spyOn(BaseAudioContext.prototype, 'state', 'get').mockReturnValue('suspended')
  const resumed = vi.spyOn(AudioContext.prototype, 'resume')
  // The listener for this event was added by the key press in the previous test.
  window.dispatchEvent(new Event('pointerup'))
  expect(resumed).toHaveBeenCalledOnce()
})

test.each([
  ['full', 48],
  ['lite', 32],
] as const)('a burst of sounds on a %s phone plays %i voices', async (mode, most) => {
  setPerfMode(mode)
  // Empties the set of voices, so that sounds left over from earlier tests don't use up the limit.
  pageHides(false)
  const started = vi.spyOn(AudioScheduledSourceNode.prototype, 'start')
  // Buffer sources have a `start` method of their own, so the spy on the base class misses them.
  const noise = vi.spyOn(AudioBufferSourceNode.prototype, 'start')
  const t = getAudioContext()!.currentTime + 0.01
  for (let k = 0; k < 60; k++) playKnock(300, t)
  expect(started.mock.calls.length + noise.mock.calls.length).toBe(most)
  // `takeVoice` adds its `ended` listener first, so every voice is already released when this
  // resolves.
  await heardOut(started, noise)
  playBlip(500, getAudioContext()!.currentTime)
  expect(started.mock.calls.length + noise.mock.calls.length).toBe(most + 1)
})

test('voices that end only after the page was hidden don’t make room for newer ones', async () => {
  setPerfMode('full')
  const started = vi.spyOn(AudioScheduledSourceNode.prototype, 'start')
  const playBurst = (seconds: number) => {
    for (let k = 0; k < 60; k++) playBlip(500, getAudioContext()!.currentTime, seconds, 0.001)
    return started.mock.calls.length
  }
  pageHides(false)
  expect(playBurst(0.15)).toBe(48)
  // Collects the sources right now, so it waits for the first 48 and not for those of the next
  // burst.
  const earlier = heardOut(started)
  pageHides(true)
  pageHides(false)
  expect(playBurst(5)).toBe(96)
  await earlier
  // The first 48 were already removed from the set, so their end frees nothing. The 48 sounds of 5
  // seconds still fill it, and the total stays at 96.
  expect(playBurst(1)).toBe(96)
  pageHides(false)
})

test('pauses while the page is hidden or sound is off', async () => {
  const ctx = getAudioContext()!
  pageHides(true)
  await vi.waitFor(() => expect(ctx.state).toBe('suspended'))
  const resumed = vi.spyOn(ctx, 'resume')
  getAudioContext()
  expect(resumed).not.toHaveBeenCalled()
  pageHides(false)
  await vi.waitFor(() => expect(ctx.state).toBe('running'))

  setSoundEnabled(false)
  expect([getAudioContext(), getAudioOut()]).toEqual([null, null])
  await vi.waitFor(() => expect(ctx.state).toBe('suspended'))
  setSoundEnabled(true)
  // Switching sound on only sets a flag. This call is what resumes the context.
  expect(getAudioContext()).toBe(ctx)
  await vi.waitFor(() => expect(ctx.state).toBe('running'))
})

test('the audio is suspended when it is silent, but not during a long sound, and the next sound resumes it', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const ctx = getAudioContext()!
  const suspended = vi.spyOn(ctx, 'suspend')
  const ended = vi.spyOn(AudioScheduledSourceNode.prototype, 'start')
  playBlip(500, ctx.currentTime, 0.2)
  // The timer of 8 seconds fires seven times in this minute and starts again each time, because no
  // real time passes in which the blip could end.
  vi.advanceTimersByTime(MINUTE)
  expect(suspended).not.toHaveBeenCalled()
  await heardOut(ended)
  vi.advanceTimersByTime(MINUTE)
  expect(suspended).toHaveBeenCalledOnce()
  // The context still reports that it is running.
  const resumed = vi.spyOn(ctx, 'resume')
  // The engine remembers its own call of `suspend`. If it trusted the reported state, it wouldn't
  // resume.
  expect(canPlayNow(getAudioContext()!)).toBe(true)
  expect(resumed).toHaveBeenCalledOnce()
})

test('a sound that was cut off by switching sound off doesn’t continue when it is on again', async () => {
  const { ctx, limiter } = getMixer()!
  const ear = new AnalyserNode(ctx)
  limiter.connect(ear)
  const peakLevel = () => {
    const sound = new Float32Array(ear.fftSize)
    ear.getFloatTimeDomainData(sound)
    return Math.max(...sound)
  }
  // Far longer than the test, so later silence can't come from the blip ending by itself.
  playBlip(500, ctx.currentTime, 60)
  await vi.waitFor(() => expect(peakLevel()).toBeGreaterThan(0.01))
  setSoundEnabled(false)
  await vi.waitFor(() => expect(ctx.state).toBe('suspended'))
  setSoundEnabled(true)
  await vi.waitFor(() => expect(isAudioRunning()).toBe(true))
  await vi.waitFor(() => expect(peakLevel()).toBeLessThan(0.0001))
  limiter.disconnect(ear)
})

test('the volume stays between 0 and 1', () => {
  const set = vi.spyOn(AudioParam.prototype, 'value', 'set')
  setSoundVolume(1.7)
  setSoundVolume(-1)
  setSoundVolume(1)
  // 1.7 is limited to 1 and gives 0.9 × 1, and -1 is limited to 0. The last call restores full
  // volume.
  expect(set.mock.calls.flat()).toEqual([0.9, 0, 0.9])
})
