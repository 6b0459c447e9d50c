import { afterEach, expect, test, vi } from 'vitest'
import { drawnClip, drawnPhoto } from '#/core/media/drawn.testing'
import { changeVisit } from '#/core/net/visit'
import type { ClassifierQuestion } from './classifierMessages'
import { screenPhoto, screenVideo } from './screenMedia'
import { screeningSkipReason } from './skipReason'
import { isStrongPhotoVerdict } from './verdict'

/** The regions that were looked at; `null` is a whole picture. */
const looks: ([number, number, number] | null)[] = []
/** How explicit each look is; one that is missing gets no answer. */
let scores: number[] = []

/** A classifier that says what the test wants. */
class ScriptedWorker extends EventTarget {
  onmessage: ((event: { data: unknown }) => void) | null = null
  terminate() {}
  postMessage(question: ClassifierQuestion & { id: number }) {
    const reply = (answer: unknown) => setTimeout(() => this.onmessage?.({ data: { id: question.id, answer } }))
    if (question.kind === 'load') reply('ready')
    if (question.kind !== 'look') return
    const { region } = question
    looks.push(region ? [region.x, region.y, region.w] : null)
    const score = scores.shift()
    if (score !== undefined) reply({ Porn: score / 2, Hentai: score / 2 })
  }
}
vi.stubGlobal('Worker', ScriptedWorker)

afterEach(() => {
  vi.useRealTimers()
  looks.length = 0
  scores = []
})

test('looks at the regions of a photo only while the whole leaves a doubt', async () => {
  scores = [0.85, 0.84, 0.1, 0.1, 0.55, 0, 0, 0]
  const photo = drawnPhoto(1000, 600)
  const strong = await Promise.all([screenPhoto(photo), screenPhoto(photo)])
  expect(strong.map(isStrongPhotoVerdict)).toEqual([true, false])
  expect(looks).toEqual([null, null])
  expect(await screenPhoto(photo)).toEqual({ level: 'unsure', score: 0.1, parts: 0.55 })
  expect(looks[3]).toEqual([300, 100, 400])
  expect(looks).toHaveLength(8)
})

test('one at a time, in the order of the calls; who has left is passed over', async () => {
  scores = [0, 0.7]
  const photo = drawnPhoto(100, 100)
  const ended: string[] = []
  const told = (name: string) => (verdict: { level: string }) => ended.push(`${name} ${verdict.level}`)
  await Promise.all([
    screenPhoto(photo).then(told('first')),
    screenPhoto(photo, { signal: AbortSignal.abort() }).then(told('aborted')),
    screenPhoto(photo).then(told('second')),
  ])
  expect(ended).toEqual(['first clean', 'aborted unknown', 'second explicit'])
})

test('what is looked at when its person leaves isn’t found clean for the next one', async () => {
  scores = [0]
  const verdict = screenPhoto(drawnPhoto(100, 100))
  await changeVisit(() => {})
  expect((await verdict).level).toBe('unknown')
})

test('a clip is judged by its frames', async () => {
  scores = [0.9, 0.9, 0.9, 0, 0, 0, 0, 0]
  const progress: number[] = []
  const verdict = await screenVideo(await drawnClip(2), 0, 2, { onProgress: (done) => progress.push(done) })
  // The first looks are at every second frame; those between two of them are smoothed up, and they themselves away.
  expect(verdict).toEqual({ level: 'unsure', score: 0.25, run: 1 })
  expect(progress).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8].map((step) => step / 8))
})

test('what can’t be read is unknown', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await screenPhoto('data:image/png;base64,AAAA')).toEqual({ level: 'unknown', score: 0 })
  expect(await screenVideo('data:video/webm;base64,AAAA', 0, 3)).toEqual({ level: 'unknown', score: 0 })
  expect(screeningSkipReason()).toBe('read-failed')
})

test('a check that takes too long is unknown, and over before the next one begins', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const photo = drawnPhoto(100, 100)
  vi.useFakeTimers()
  const stuck = screenPhoto(photo)
  const next = screenPhoto(photo)
  await vi.waitFor(() => expect(looks).toHaveLength(1), { interval: 1 })
  scores = [0.1]
  await vi.advanceTimersByTimeAsync(8000)
  expect(await stuck).toEqual({ level: 'unknown', score: 0 })
  expect(screeningSkipReason()).toBe('timed-out')
  expect(looks).toHaveLength(1)

  await vi.advanceTimersByTimeAsync(8000)
  vi.useRealTimers()
  expect(await next).toEqual({ level: 'clean', score: 0.1 })
})
