/*
 * Checks the rules that turn scores into verdicts, and the choice of regions and frames, by
 * calling the functions directly with numbers. Most cases sit right at a limit or just below it,
 * so a changed threshold or comparison shows up here.
 */
import { expect, test } from 'vitest'
import { bisectionOrder } from './bisectionOrder'
import { frameCount } from './clipFrames'
import { cropRegions } from './cropRegions'
import { clipVerdict, explicitScore, isStrongClipVerdict, isStrongPhotoVerdict, photoVerdict } from './verdict'

// 0.85 is the lowest strong score. A whole score of 0.59 stays `unsure` even with a region of
// 0.99, because regions can't make a photo `explicit`.
test.for([
  { whole: 0.85, parts: [], level: 'explicit', strong: true },
  { whole: 0.84, parts: [], level: 'explicit', strong: false },
  { whole: 0.59, parts: [0.99], level: 'unsure', strong: false },
  { whole: 0.3, parts: [], level: 'unsure', strong: false },
  { whole: 0.2, parts: [0.1, 0.5], level: 'unsure', strong: false },
  { whole: 0.29, parts: [0.49], level: 'clean', strong: false },
])('a photo of $whole with regions of $parts is $level', ({ whole, parts, level, strong }) => {
  const verdict = photoVerdict(whole, parts)
  // Without regions, `photoVerdict` leaves `parts` out, so a missing value differs from a highest
  // score of 0.
  expect([verdict.level, verdict.score, verdict.parts]).toEqual([level, whole, parts.length ? Math.max(...parts) : undefined])
  expect(isStrongPhotoVerdict(verdict)).toBe(strong)
})

// One frame can't be smoothed, so it is `unsure` whatever its score. Two of ten survive smoothing,
// but a share of 0.2 and a run of 2 miss both limits (0.3 and 3). Three of twenty are only 0.15,
// yet their run of 3 is enough for `explicit`.
test.for([
  { what: 'a single frame', scores: [0.4], verdict: { level: 'unsure', score: 1, run: 1 } },
  { what: 'one odd frame', scores: [0, 0.9, 0, 0], verdict: { level: 'unsure', score: 0, run: 0 } },
  { what: 'two of ten', scores: [0, 0, 0, 0.9, 0.9, 0, 0, 0, 0, 0], verdict: { level: 'unsure', score: 0.2, run: 2 } },
  { what: 'three in a row', scores: [0, 0.5, 0.5, 0.5, 0, ...Array(15).fill(0)], verdict: { level: 'explicit', score: 0.15, run: 3 } },
  { what: 'nothing', scores: [0.39, 0.39, 0.39], verdict: { level: 'clean', score: 0, run: 0 } },
])('a clip with $what', ({ scores, verdict }) => {
  const frames = scores.map((score, t) => ({ t, score }))
  expect(clipVerdict(frames)).toEqual(verdict)
  // The frames are passed in the order in which they were checked.
  expect(clipVerdict(bisectionOrder(frames.length).map((at) => frames[at]!))).toEqual(verdict)
})

test('a verdict about a clip is strong because of the share of explicit frames or the longest run', () => {
  // The limits are a share of 0.6 or a run of 5, and either is enough. A share of 0.5 with a run
  // of 4 just misses both.
  const isStrong = (score: number, run: number) => isStrongClipVerdict({ level: 'explicit', score, run })
  expect([isStrong(0.5, 4), isStrong(0.6, 2), isStrong(0.2, 5)]).toEqual([false, true, true])
})

test('the score is the sum of two classes, at most 1', () => {
  // 0.7 + 0.6 is capped at 1, `Sexy` doesn't count, and missing classes count as 0.
  expect([explicitScore({ Porn: 0.7, Hentai: 0.6, Sexy: 1 }), explicitScore({ Neutral: 1 })]).toEqual([1, 0])
})

test('regions are the centre and the corners, if the picture is large enough', () => {
  // The shorter side decides: 447 is one below the minimum, however long the other side is. For
  // 1000 × 600, the regions are 600 × 2 / 3 = 400 wide, which leaves 600 and 200 to move them in,
  // and the centre takes half of each.
  expect(cropRegions(447, 900)).toEqual([])
  expect(cropRegions(1000, 600).map(({ x, y, w, h }) => [x, y, w, h])).toEqual([
    [300, 100, 400, 400],
    [0, 0, 400, 400],
    [600, 0, 400, 400],
    [0, 200, 400, 400],
    [600, 200, 400, 400],
  ])
})

test('the checked frames are spread evenly over the clip, even if the time runs out', () => {
  // Any early stop leaves a usable spread: the first three frames, 3, 1 and 5, already cover the
  // middle and both halves.
  expect(bisectionOrder(8)).toEqual([3, 1, 5, 0, 2, 4, 6, 7])
  expect([3, 20, 60, 300].map((seconds) => [frameCount(seconds, 'full'), frameCount(seconds, 'lite')])).toEqual([
    [8, 6],
    [10, 6],
    [30, 12],
    [48, 12],
  ])
})
