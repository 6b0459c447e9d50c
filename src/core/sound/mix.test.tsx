/*
 * Renders every effect offline through the real engine and measures the resulting samples. A
 * stubbed `AudioContext` makes the engine build its graph on one `OfflineAudioContext`. Rendering
 * pauses at the start of each slot of 5 seconds, an effect is played there, and rendering goes on.
 * An additional last slot plays the crowd and many match effects together to test the headroom.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { startCrowdBed } from './crowd'
import { RECIPES } from './recipes'
import { getSample, preloadSoundGroups, soundPreloadProgress } from './samples'
import { playSfx, type SfxName } from './sfx'
import { type SampleGroup, type SampleName, SOUND_SAMPLES } from './soundSamples'

const RATE = 48_000
/** The seconds between two effects, longer than any of them. */
const SLOT = 5

const loudest = (sound: Float32Array) => sound.reduce((most, value) => Math.max(most, Math.abs(value)), 0)

/** The first and the last effect are the same one, which always sounds identical. */
const names: SfxName[] = ['pawn-land', ...(Object.keys(RECIPES) as SfxName[]).filter((name) => RECIPES[name].play), 'pawn-land']
const ctx = new OfflineAudioContext(1, (names.length + 1) * SLOT * RATE, RATE)
/**
 * Bound before `resume` is mocked. The engine's own calls then do nothing, and only the test
 * continues the rendering.
 */
const render = ctx.resume.bind(ctx)

beforeAll(async () => {
  vi.spyOn(ctx, 'resume').mockResolvedValue()
  vi.spyOn(ctx, 'state', 'get').mockReturnValue('running')
  // An arrow function can't be called with `new`. The object returned here replaces the one that
  // `new` would create.
  function offline() {
    return ctx
  }
  vi.stubGlobal('AudioContext', offline)
  await userEvent.keyboard('a')
  const groups: SampleGroup[] = ['ludo', 'wheel', 'shop', 'game', 'sheet', 'football', 'football-bed']
  preloadSoundGroups(groups)
  await vi.waitFor(() => expect(soundPreloadProgress(groups)).toEqual({ ready: 29, total: 29 }))
})

test('recordings are trimmed exactly to their attack, so that they are neither cut off nor late', () => {
  const wrong = (Object.keys(SOUND_SAMPLES) as SampleName[]).filter((name) => {
    const sound = getSample(name)!.getChannelData(0)
    const trim = (SOUND_SAMPLES[name].trim ?? 0) * RATE
    const loud = loudest(sound)
    // The part before the trim point may reach 4% of the peak at most, and the 0.2 s after it must
    // reach at least 10%.
    return loudest(sound.subarray(0, trim)) > 0.04 * loud || loudest(sound.subarray(trim, trim + 0.2 * RATE)) < 0.1 * loud
  })
  expect(wrong).toEqual([])
})

test('every effect is audible and fades away, and the loudest moment of a match doesn’t clip', async () => {
  const playInSlot = (slot: number, play: () => void) =>
    ctx.suspend(slot * SLOT).then(async () => {
      play()
      // Sounds are created after the next paint.
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      return render()
    })
  // The pauses are registered without waiting for them, because they are reached only after
  // `startRendering` below.
  names.forEach((name, slot) => {
    void playInSlot(slot, () => playSfx(name, { i: 3 }))
  })
  void playInSlot(names.length, () => {
    startCrowdBed(0)
    const together: SfxName[] = [
      'goal',
      'goal-against',
      'net',
      'post',
      'whistle-end',
      'vs-football',
      'applause',
      'kill',
      'wheel-stop',
      'home',
    ]
    for (const name of [...together, 'disc-hit', 'board-hit', 'ball-hit'] as const) playSfx(name, { i: 3, terrace: 'big' })
  })

  const sound = (await ctx.startRendering()).getChannelData(0)
  // Takes slots, not seconds: `peak(2, 3)` covers the samples 480,000 to 720,000.
  const peak = (from: number, to: number) => loudest(sound.subarray(from * SLOT * RATE, to * SLOT * RATE))
  // An effect must reach 0.004, stay within 0.7, and be almost silent in the last 0.25 s of its
  // slot.
  const strange = names.filter(
    (_, slot) => peak(slot, slot + 1) < 0.004 || peak(slot, slot + 1) > 0.7 || peak(slot + 0.95, slot + 1) > 0.0005,
  )
  expect(strange).toEqual([])
  expect(peak(names.length, names.length + 1)).toBeLessThan(1)
  // the limiter doesn't swallow the very first sound
  expect(peak(0, 1) / peak(names.length - 1, names.length)).toBeCloseTo(1, 1)
})
