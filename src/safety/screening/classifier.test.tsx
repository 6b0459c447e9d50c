import { expect, test, vi } from 'vitest'
import { setPerfMode } from '#/core/device/perfMode'
import { black, drawnClip, drawnPhoto } from '#/core/media/drawn.testing'
import { MINUTE } from '#/lib/time'
import { sampleVideoFrames } from './clipFrames'
import { classifyPhotoRegions } from './photoRegions'
import { clipVerdict, explicitScore } from './verdict'

// Uses the real model, in software if there is no GPU. That takes a minute, or many on two busy cores, so the classifier's own timeouts are
// disabled.
const { signal } = new AbortController()
const { setTimeout: wait } = window
let afterMinute = () => {}
vi.stubGlobal('setTimeout', (run: () => void, ms = 0) => {
  if (ms < 10_000) return wait(run, ms)
  if (ms === MINUTE) afterMinute = run
  return 0
})

test('recognises a drawn landscape in a photo and in a clip', { timeout: 15 * MINUTE }, async () => {
  const photo = await classifyPhotoRegions(drawnPhoto(500, 450), 60_000, signal)
  expect(photo!.parts).toHaveLength(5)
  expect(Math.max(photo!.whole, ...photo!.parts)).toBeLessThan(0.3)

  // The memory is released after a minute without use, and the next picture loads the model again.
  const ended = vi.spyOn(Worker.prototype, 'terminate')
  await vi.waitFor(() => {
    // The worker may still be finishing the last picture.
    afterMinute()
    expect(ended).toHaveBeenCalledOnce()
  })

  setPerfMode('lite')
  const steps: number[] = []
  const part = { start: 0, end: 60, longest: 60_000, signal, onProgress: (done: number) => steps.push(done) }
  const frames = await sampleVideoFrames(await drawnClip(3), part)
  expect(frames!.map(({ t }) => t)).toEqual([1.25, 0.25, 2.25, 0.75, 1.75, 2.75])
  for (const { classes } of frames!) expect(classes.Drawing! + classes.Neutral!).toBeGreaterThan(0.5)
  expect(steps.at(-1)).toBe(1)

  // A song over a black picture can be published.
  const blank = await sampleVideoFrames(await drawnClip(1, black), part)
  expect(clipVerdict(blank!.map(({ t, classes }) => ({ t, score: explicitScore(classes) }))).level).toBe('clean')
})
