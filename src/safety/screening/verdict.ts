/** The result of checking a photo or a clip on this phone. */
export interface ScreeningVerdict {
  /** `unknown`: the check couldn't run. The caller decides what that means. */
  level: 'explicit' | 'unsure' | 'clean' | 'unknown'
  /** For a photo, how explicit it is as a whole. For a clip, the share of explicit frames. */
  score: number
  /** The score of a photo's most explicit region, if regions were checked. */
  parts?: number
  /** The length of a clip's longest run of explicit frames. */
  run?: number
  /** The check couldn't run because the clip can't be decoded, so another attempt would fail too. */
  isDamaged?: true
}

export const UNKNOWN_VERDICT: ScreeningVerdict = { level: 'unknown', score: 0 }

/** From this score on, a photo is explicit, regardless of its regions. */
export const EXPLICIT_WHOLE = 0.6
const UNSURE_WHOLE = 0.3
const UNSURE_REGION = 0.5
const EXPLICIT_FRAME = 0.4

/** Strong enough to hold back a post. */
export const isStrongPhotoVerdict = ({ level, score }: ScreeningVerdict): boolean => level === 'explicit' && score >= 0.85

export const isStrongClipVerdict = ({ level, score, run = 0 }: ScreeningVerdict): boolean =>
  level === 'explicit' && (score >= 0.6 || run >= 5)

/** The probability of each of the classifier's classes. */
export type Classes = Readonly<Record<string, number>>

export const explicitScore = ({ Porn = 0, Hentai = 0 }: Classes): number => Math.min(1, Porn + Hentai)

/** Regions can make a photo `unsure`, but never `explicit`: without the surroundings, a lot of skin looks more explicit than it is. */
export function photoVerdict(whole: number, regions: readonly number[]): ScreeningVerdict {
  const parts = Math.max(0, ...regions)
  const level = whole >= EXPLICIT_WHOLE ? 'explicit' : whole >= UNSURE_WHOLE || parts >= UNSURE_REGION ? 'unsure' : 'clean'
  return { level, score: whole, ...(regions.length > 0 && { parts }) }
}

const median = (a: number, b: number, c: number) => Math.max(Math.min(a, b), Math.min(Math.max(a, b), c))

/**
 * Replaces each score by the median of itself and its neighbours, so that a single outlier doesn't count. At the ends, it is the smaller of
 * two scores.
 */
const smoothed = (scores: readonly number[]) => scores.map((score, at) => median(scores[at - 1] ?? 0, score, scores[at + 1] ?? 0))

export function clipVerdict(frames: readonly { t: number; score: number }[]): ScreeningVerdict {
  const scores = frames.toSorted((a, b) => a.t - b.t).map(({ score }) => score)
  const seen = scores.some((score) => score >= EXPLICIT_FRAME)
  if (scores.length < 2) return { level: 'unsure', score: Number(seen), run: Number(seen) }

  let flagged = 0
  let run = 0
  let longest = 0
  for (const score of smoothed(scores)) {
    run = score >= EXPLICIT_FRAME ? run + 1 : 0
    if (run) flagged++
    longest = Math.max(longest, run)
  }
  const share = flagged / scores.length
  const explicit = (flagged >= 2 && share >= 0.3) || longest >= 3
  return { level: explicit ? 'explicit' : seen ? 'unsure' : 'clean', score: share, run: longest }
}
