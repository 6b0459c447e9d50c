/*
 * Runs photo and clip checks from start to finish, with a scripted worker in place of the real
 * classifier. A test fills `scores`, which the worker uses up one per look, and reads `looks` to
 * see what was asked and in which order. When `scores` is empty the worker stays silent, and that
 * is how the tests produce a stuck or slow check. Both lists are shared by the tests, so they are
 * reset after each one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { drawnClip, drawnPhoto } from '#/core/media/drawn.testing'
import { changeSession } from '#/core/session/sessionChange'
import type { ClassifierQuestion } from './classifierMessages'
import { screenPhoto, screenVideo } from './screenMedia'
import { screeningSkipReason } from './skipReason'
import { isStrongPhotoVerdict } from './verdict'

/** The classified regions; `null` stands for a whole picture. */
const looks: ([number, number, number] | null)[] = []
/** The score of each classification. Without one, there is no response. */
let scores: number[] = []

/** A classifier that returns the test's scores. */
class ScriptedWorker extends EventTarget {
  onmessage: ((event: { data: unknown }) => void) | null = null
  terminate() {}
  /**
   * Every reply carries the `id` of its question. A look is recorded before its score is taken, so
   * `looks` also includes the ones that never get a response.
   */
  postMessage(question: ClassifierQuestion & { id: number }) {
    // The timeout makes the reply asynchronous, as with a real worker. Under fake timers, a reply
    // arrives only when the test moves the time forward.
    const reply = (answer: unknown) => setTimeout(() => this.onmessage?.({ data: { id: question.id, answer } }))
    if (question.kind === 'load') reply('ready')
    if (question.kind !== 'look') return
    const { region } = question
    looks.push(region ? [region.x, region.y, region.w] : null)
    const score = scores.shift()
    // The score is split over the two classes that `explicitScore` adds up: 0.85 is sent as 0.425
    // and 0.425. The comparison with `undefined` matters, because 0 is a score that must be sent.
    if (score !== undefined) reply({ Porn: score / 2, Hentai: score / 2 })
  }
}
vi.stubGlobal('Worker', ScriptedWorker)

// `looks` is a constant and is emptied in place. Real timers come back first, so a test that
// failed halfway doesn't leave fake ones to the next test.
afterEach(() => {
  vi.useRealTimers()
  looks.length = 0
  scores = []
})

test('the regions of a photo are checked only if the whole photo isn’t clearly explicit', async () => {
  // The first two photos take 0.85 and 0.84, both at least 0.6, so no regions follow. The third
  // takes 0.1 for the whole and the last five for its regions, of which 0.55 is the highest and
  // makes it `unsure`. That gives 1 + 1 + 6 = 8 looks, and `looks[3]` is the centre region.
  scores = [0.85, 0.84, 0.1, 0.1, 0.55, 0, 0, 0]
  const photo = drawnPhoto(1000, 600)
  const strong = await Promise.all([screenPhoto(photo), screenPhoto(photo)])
  expect(strong.map(isStrongPhotoVerdict)).toEqual([true, false])
  expect(looks).toEqual([null, null])
  expect(await screenPhoto(photo)).toEqual({ level: 'unsure', score: 0.1, parts: 0.55 })
  expect(looks[3]).toEqual([300, 100, 400])
  expect(looks).toHaveLength(8)
})

test('checks run one at a time in the order of the calls, and cancelled ones are skipped', async () => {
  // There are two scores for three calls: the aborted check waits for its turn but never asks the
  // classifier, so 0.7 is left for the last one.
  scores = [0, 0.7]
  const photo = drawnPhoto(100, 100)
  const ended: string[] = []
  const recordAs = (name: string) => (verdict: { level: string }) => ended.push(`${name} ${verdict.level}`)
  await Promise.all([
    screenPhoto(photo).then(recordAs('first')),
    screenPhoto(photo, { signal: AbortSignal.abort() }).then(recordAs('aborted')),
    screenPhoto(photo).then(recordAs('second')),
  ])
  expect(ended).toEqual(['first clean', 'aborted unknown', 'second explicit'])
})

test('if the user signs out during a check, its result isn’t “clean” for the next user', async () => {
  // A score of 0 would make the photo `clean`, so `unknown` here comes from the session change and
  // not from the score.
  scores = [0]
  const verdict = screenPhoto(drawnPhoto(100, 100))
  await changeSession(() => {})
  expect((await verdict).level).toBe('unknown')
})

test('the verdict about a clip depends on its frames', async () => {
  // The frames are checked in the order 3, 1, 5, 0, 2, 4, 6, 7, so in order of time the scores are
  // 0, 0.9, 0, 0.9, 0, 0.9, 0, 0. After smoothing only frames 2 and 4 are explicit: a share of 2 /
  // 8 = 0.25, below the 0.3 for `explicit`, with a longest run of 1.
  scores = [0.9, 0.9, 0.9, 0, 0, 0, 0, 0]
  const progress: number[] = []
  const verdict = await screenVideo(await drawnClip(2), 0, 2, { onProgress: (done) => progress.push(done) })
  // The explicit scores go to frames that aren't neighbours. Smoothing removes them, and raises the frame between two of them.
  expect(verdict).toEqual({ level: 'unsure', score: 0.25, run: 1 })
  // The leading 0 is reported by `screenVideo` itself, before the check gets its turn.
  expect(progress).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8].map((step) => step / 8))
})

test('the verdict about an unreadable file is “unknown”', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await screenPhoto('data:image/png;base64,AAAA')).toEqual({ level: 'unknown', score: 0 })
  expect(await screenVideo('data:video/webm;base64,AAAA', 0, 3)).toEqual({ level: 'unknown', score: 0, isDamaged: true })
  expect(screeningSkipReason()).toBe('read-failed')
})

test('if a slow phone can’t check all regions of a photo in time, the others count', async () => {
  // The whole photo and the centre get a score, and the third look gets no response. After 7
  // seconds the region loop stops waiting and keeps the 0.2, one second before the total limit
  // would have made the result `unknown`.
  scores = [0.1, 0.2]
  const photo = drawnPhoto(1000, 600)
  vi.useFakeTimers()
  const verdict = screenPhoto(photo)
  await vi.waitFor(() => expect(looks).toHaveLength(3), { interval: 1 })
  await vi.advanceTimersByTimeAsync(8000)
  expect(await verdict).toEqual({ level: 'clean', score: 0.1, parts: 0.2 })
})

test('a check that times out is “unknown”, and ends before the next one begins', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const photo = drawnPhoto(100, 100)
  vi.useFakeTimers()
  const stuck = screenPhoto(photo)
  const next = screenPhoto(photo)
  await vi.waitFor(() => expect(looks).toHaveLength(1), { interval: 1 })
  // Set only after the stuck look has found the list empty. Any earlier, that look would take the
  // 0.1 and not be stuck.
  scores = [0.1]
  await vi.advanceTimersByTimeAsync(8000)
  expect(await stuck).toEqual({ level: 'unknown', score: 0 })
  expect(screeningSkipReason()).toBe('timed-out')
  // The first check has given its result, but its work hasn't ended and still holds the lock, so
  // the second photo hasn't been looked at.
  expect(looks).toHaveLength(1)

  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  expect(await next).toEqual({ level: 'clean', score: 0.1 })
})
