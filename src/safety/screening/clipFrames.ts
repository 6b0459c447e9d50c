import { getPerfMode, type PerfMode } from '#/core/device/perfMode'
import { type ClipPictures, DamagedClipError, decodeClip, playClip } from '#/core/media/clipPictures'
import { clamp } from '#/lib/clamp'
import { bisectionOrder } from './bisectionOrder'
import { classify, closePicture } from './classifier'
import { cropRegions } from './cropRegions'
import { noteScreeningSkip } from './skipReason'
import { type Classes, explicitScore } from './verdict'

/** In px. Large enough to classify a part of the frame too. The classifier's input is 224 px. */
const SHORT_SIDE = 448

function fitFrame(width: number, height: number) {
  const scale = Math.min(1, SHORT_SIDE / Math.min(width, height))
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}

export interface FrameSample {
  /** In seconds. */
  t: number
  classes: Classes
}

/** How many frames of a clip are checked: one every `step` seconds, but between `fewest` and `most`. */
const PACE: Record<PerfMode, { step: number; fewest: number; most: number }> = {
  full: { step: 2, fewest: 8, most: 48 },
  lite: { step: 4, fewest: 6, most: 12 },
}

export function frameCount(seconds: number, mode: PerfMode): number {
  const { step, fewest, most } = PACE[mode]
  return clamp(Math.ceil(seconds / step), fewest, most)
}

/** Classifies the whole frame and its centre, and returns the more explicit result. Null if the classifier failed. */
async function classifyFrame(picture: ImageBitmap, over: AbortSignal): Promise<Classes | 'flat' | null> {
  if (over.aborted) return null
  const [middle] = cropRegions(picture.width, picture.height)
  const whole = await classify({ picture, skipFlat: true })
  if (!whole || whole === 'flat' || !middle || over.aborted) return whole
  const center = await classify({ region: middle })
  if (!center || center === 'flat') return center && whole
  return explicitScore(center) > explicitScore(whole) ? center : whole
}

interface ClipPart {
  start: number
  end: number
  /** Time limit in ms. The frames checked by then count. */
  longest: number
  signal: AbortSignal
  onProgress?: (done: number) => void
}

/** `blank`: all frames, if each of them is blank. */
interface Looked {
  frames: FrameSample[] | null
  blank?: FrameSample[]
}

async function sampleFrames(clip: ClipPictures, { start, end, signal, onProgress }: ClipPart, until: number): Promise<Looked> {
  const last = Math.min(end, clip.duration || end)
  if (!Number.isFinite(last)) return { frames: [] }
  const span = Math.max(0, last - start)
  const count = frameCount(span, getPerfMode())
  const frames: FrameSample[] = []
  const blank: FrameSample[] = []
  const over = new AbortController()
  // A slow phone may still be classifying a frame at the time limit. Don't wait for it.
  const late = new Promise<'late'>((resolve) => over.signal.addEventListener('abort', () => resolve('late')))
  const timer = setTimeout(() => over.abort(), until - performance.now())
  try {
    for (const [done, at] of bisectionOrder(count).entries()) {
      if (signal.aborted) break
      const t = start + (span * (at + 0.5)) / count
      const looked = clip.at(t, span / count / 2).then((picture) => classifyFrame(picture, over.signal))
      const classes = await Promise.race([looked, late])
      if (classes === 'late') break
      if (!classes) return { frames: null }
      if (classes === 'flat') blank.push({ t, classes: {} })
      else frames.push({ t, classes })
      onProgress?.((done + 1) / count)
    }
    return { frames, blank: blank.length === count ? blank : undefined }
  } finally {
    clearTimeout(timer)
    over.abort()
  }
}

/**
 * Classifies frames from the whole length of a clip. Returns null if that fails, and throws `DamagedClipError` if the browser can't even play
 * the clip.
 */
export async function sampleVideoFrames(url: string, part: ClipPart): Promise<FrameSample[] | null> {
  // The time limit includes opening the clip, which may be large.
  const until = performance.now() + part.longest
  let damage: unknown
  for (const open of [decodeClip, playClip]) {
    let clip: ClipPictures | undefined
    try {
      clip = await open(url, { signal: part.signal, fitSize: fitFrame })
      const { frames, blank } = await sampleFrames(clip, part, until)
      if (!frames || frames.length) return frames
      // The clip may be a song over a dark picture. Frames of a played clip may only not be drawn yet.
      if (blank && open === decodeClip) return blank
    } catch (error) {
      // The second method may support this clip.
      if (error instanceof DamagedClipError) damage = error
    } finally {
      clip?.close()
      closePicture()
    }
    if (part.signal.aborted) return null
  }
  noteScreeningSkip('read-failed')
  if (damage) throw damage
  return null
}
