/** What a picture or a clip looks like to this phone. */
export interface ScreeningVerdict {
  /** `unknown`: the check couldn't run, and the caller decides what that means. */
  level: 'explicit' | 'unsure' | 'clean' | 'unknown'
  /** A photo: how explicit the whole of it is. A clip: the share of its frames that are. */
  score: number
  /** A photo's most explicit region, where regions were looked at. */
  parts?: number
  /** A clip's longest run of explicit frames. */
  run?: number
}

export const UNKNOWN_VERDICT: ScreeningVerdict = { level: 'unknown', score: 0 }

/** From here on a photo is explicit, whatever its regions show. */
export const EXPLICIT_WHOLE = 0.6
const UNSURE_WHOLE = 0.3
const UNSURE_REGION = 0.5
const EXPLICIT_FRAME = 0.4

/** Strong enough to hold back a post. */
export const isStrongPhotoVerdict = ({ level, score }: ScreeningVerdict): boolean => level === 'explicit' && score >= 0.85

export const isStrongClipVerdict = ({ level, score, run = 0 }: ScreeningVerdict): boolean =>
  level === 'explicit' && (score >= 0.6 || run >= 5)

/** The probability of each class that the classifier knows. */
export type Classes = Readonly<Record<string, number>>

export const explicitScore = ({ Porn = 0, Hentai = 0 }: Classes): number => Math.min(1, Porn + Hentai)

/** A region can raise a doubt, but never makes a photo explicit: cut out of its surroundings, much skin looks like more. */
export function photoVerdict(whole: number, regions: readonly number[]): ScreeningVerdict {
  const parts = Math.max(0, ...regions)
  const level = whole >= EXPLICIT_WHOLE ? 'explicit' : whole >= UNSURE_WHOLE || parts >= UNSURE_REGION ? 'unsure' : 'clean'
  return { level, score: whole, ...(regions.length > 0 && { parts }) }
}

const median = (a: number, b: number, c: number) => Math.max(Math.min(a, b), Math.min(Math.max(a, b), c))

/** Each score becomes the median of itself and its neighbours, so that a single odd frame doesn't count. At the ends, the smaller of two. */
const smoothed = (scores: readonly number[]) => scores.map((score, at) => median(scores[at - 1] ?? 0, score, scores[at + 1] ?? 0))

export function clipVerdict(frames: readonly { t: number; score: number }[]): ScreeningVerdict {
  const scores = frames.toSorted((one, other) => one.t - other.t).map(({ score }) => score)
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
