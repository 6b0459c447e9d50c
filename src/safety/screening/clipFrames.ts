import { getPerfMode, type PerfMode } from '#/core/device/perfMode'
import { bisectionOrder } from './bisectionOrder'
import { classify, closePicture } from './classifier'
import { cropRegions } from './cropRegions'
import { noteScreeningSkip } from './skipReason'
import { type Classes, explicitScore } from './verdict'

export interface FrameSample {
  /** In seconds. */
  t: number
  classes: Classes
}

/** How many frames of a clip are looked at: one every `step` seconds, within limits. */
const PACE: Record<PerfMode, { step: number; fewest: number; most: number }> = {
  full: { step: 2, fewest: 8, most: 48 },
  lite: { step: 4, fewest: 6, most: 12 },
}

export function frameCount(seconds: number, mode: PerfMode): number {
  const { step, fewest, most } = PACE[mode]
  return Math.min(most, Math.max(fewest, Math.ceil(seconds / step)))
}

/** Resolves with the event; rejects when the clip can't be read, or when nobody waits any more. */
function next(video: HTMLVideoElement, event: 'loadeddata' | 'seeked', signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const fail = () => reject(new Error(event === 'seeked' ? 'seek failed' : 'decode failed'))
    video.addEventListener(event, () => resolve(), { once: true, signal })
    video.addEventListener('error', fail, { once: true, signal })
    signal.addEventListener('abort', fail, { once: true })
    if (signal.aborted) fail()
  })
}

async function open(url: string, signal: AbortSignal): Promise<HTMLVideoElement> {
  const video = document.createElement('video')
  video.muted = true
  video.playsInline = true
  video.preload = 'auto'
  video.crossOrigin = 'anonymous'
  const ready = next(video, 'loadeddata', signal)
  video.src = url
  try {
    await ready
  } catch (error) {
    close(video)
    throw error
  }
  return video
}

/** Frees the decoder, of which a phone has few. */
function close(video: HTMLVideoElement): void {
  video.removeAttribute('src')
  video.load()
}

function seek(video: HTMLVideoElement, t: number, signal: AbortSignal): Promise<void> {
  const sought = next(video, 'seeked', signal)
  video.currentTime = Math.min(Math.max(0, t), Math.max(0, video.duration - 0.05))
  return sought
}

/** The whole frame or its middle, whichever shows more. Null when the classifier failed. */
async function lookAt(video: HTMLVideoElement): Promise<Classes | 'flat' | null> {
  const picture = await createImageBitmap(video)
  const [middle] = cropRegions(picture.width, picture.height)
  const whole = await classify({ picture, skipFlat: true })
  if (!whole || whole === 'flat' || !middle) return whole
  const centre = await classify({ region: middle })
  if (!centre || centre === 'flat') return centre && whole
  return explicitScore(centre) > explicitScore(whole) ? centre : whole
}

interface ClipPart {
  start: number
  end: number
  /** How long frames are taken. What was seen by then counts. */
  longest: number
  signal: AbortSignal
  onProgress?: (done: number) => void
}

async function sample(video: HTMLVideoElement, { start, end, longest, signal, onProgress }: ClipPart): Promise<FrameSample[] | null> {
  const until = performance.now() + longest
  const last = Math.min(end, video.duration || end)
  if (!Number.isFinite(last)) return []
  const span = Math.max(0, last - start)
  const count = frameCount(span, getPerfMode())
  const frames: FrameSample[] = []
  for (const [done, at] of bisectionOrder(count).entries()) {
    if (signal.aborted || performance.now() > until) break
    const t = start + (span * (at + 0.5)) / count
    await seek(video, t, signal)
    const classes = await lookAt(video)
    if (!classes) return null
    if (classes !== 'flat') frames.push({ t, classes })
    onProgress?.((done + 1) / count)
  }
  return frames
}

/** What frames from all over a clip show. Null when it can't be told. */
export async function sampleVideoFrames(url: string, part: ClipPart): Promise<FrameSample[] | null> {
  let video: HTMLVideoElement | undefined
  try {
    video = await open(url, part.signal)
    const frames = await sample(video, part)
    if (frames && !frames.length) throw new Error('nothing to be seen')
    return frames
  } catch {
    if (!part.signal.aborted) noteScreeningSkip('read-failed')
    return null
  } finally {
    if (video) close(video)
    closePicture()
  }
}
