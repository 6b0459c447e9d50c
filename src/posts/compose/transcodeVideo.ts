import type { Conversion, Input } from 'mediabunny'
import { rewrapVideo } from '#/core/media/rewrapVideo'
import type { FrameCrop, FrameTrim } from '../post'
import { isWhole, seenRegion } from './cut'
import { writePictures } from './writePictures'

const MAX_SHORT_SIDE = 1080
const MAX_LONG_SIDE = 1920
const REFERENCE_AREA = 1280 * 720
const REFERENCE_BITRATE = 2_000_000
const AUDIO_BITRATE = 128_000
/** A video that is only this much too heavy isn't worth the work. */
const HEADROOM = 1.25

/** Bits per second for a picture of this size. */
export const targetVideoBitrate = (width: number, height: number): number =>
  Math.round(Math.min(4_500_000, Math.max(800_000, REFERENCE_BITRATE * ((width * height) / REFERENCE_AREA) ** 0.75)))

let probe: Promise<boolean> | null = null

/** Whether this phone can write videos. Worked out once. */
export function canTranscodeVideo(): Promise<boolean> {
  probe ??= (async () => {
    if (typeof VideoEncoder === 'undefined' || typeof VideoDecoder === 'undefined') return false
    const { canEncodeVideo } = await import('mediabunny')
    return canEncodeVideo('avc', { width: 720, height: 1280, bitrate: REFERENCE_BITRATE })
  })().catch(() => false)
  return probe
}

/** What of a video is to be seen. */
interface VideoCut {
  trim?: FrameTrim
  crop?: FrameCrop
  /** Width to height of the frame in which it is seen. Without it the whole picture stays. */
  shape?: number
}

interface TranscodeOptions extends VideoCut {
  /** From 0 to 1. */
  onProgress?: (done: number) => void
  signal?: AbortSignal
}

interface Transcoded {
  blob: Blob
  /** In bytes. */
  before: number
  after: number
  ms: number
  /** Why its pictures and sounds are those that were given: nothing had to be cut from them. */
  skip?: 'unsupported' | 'failed' | 'already-small' | 'no-gain'
}

/** What the person doesn't see can't be taken out of a video here. Nothing of it may leave the phone. */
export class UncutError extends Error {}

/** Rounded to what every encoder takes. */
const even = (size: number) => Math.max(2, Math.round(size / 2) * 2)

async function openVideo(given: Blob): Promise<Input> {
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny')
  return new Input({ formats: ALL_FORMATS, source: new BlobSource(given) })
}

/** What is left of a video, and whether that is less than all of it. Rejects when it can't be read. */
async function planOf(input: Input, { trim, crop, shape }: VideoCut) {
  const track = await input.getPrimaryVideoTrack()
  if (!track) throw new UncutError('no pictures')
  const [width, height, duration] = [await track.getDisplayWidth(), await track.getDisplayHeight(), await input.computeDuration()]
  if (!(duration > 0 && Number.isFinite(duration) && width > 0 && height > 0)) throw new UncutError('no size')
  const seen = seenRegion(width, height, shape ?? width / height, crop)
  const isCropped = !isWhole(seen, width, height)
  const [start, end] = [Math.max(0, trim?.start ?? 0), Math.min(duration, trim?.end ?? duration)]
  return {
    track,
    duration,
    seen: isCropped ? seen : { left: 0, top: 0, width, height },
    start,
    end,
    isCut: isCropped || start > 0 || end < duration,
  }
}

/** Whether this phone can publish a video as it is seen. One that can't write videos publishes whole ones. */
export async function canCutVideo(given: Blob, cut: VideoCut): Promise<boolean> {
  if (await canTranscodeVideo()) return true
  const input = await openVideo(given)
  try {
    return !(await planOf(input, cut)).isCut
  } catch {
    return false
  } finally {
    input.dispose()
  }
}

/**
 * Leaves of a video what is seen of it, and makes it small enough to send, on the phone's own codecs. The file is always a new one,
 * without tags: where it was filmed, and with what, is nobody's business. Rejects with `UncutError` when something would be left that
 * isn't seen.
 */
export async function transcodeVideo(given: Blob, { onProgress, signal, ...cut }: TranscodeOptions = {}): Promise<Transcoded> {
  const startedAt = performance.now()
  const input = await openVideo(given)
  const made = (blob: Blob, skip?: Transcoded['skip']): Transcoded => ({
    blob,
    before: given.size,
    after: blob.size,
    ms: Math.round(performance.now() - startedAt),
    ...(skip && { skip }),
  })
  try {
    const plan = await planOf(input, cut)
    const small = await shrink(input, given, plan, onProgress, signal)
    signal?.throwIfAborted()
    if (typeof small !== 'string') return made(small)
    if (plan.isCut) throw new UncutError(small)
    return made(await rewrapVideo(input, signal), small)
  } catch (error) {
    signal?.throwIfAborted()
    throw error instanceof UncutError ? error : new UncutError(String(error))
  } finally {
    input.dispose()
  }
}

type Plan = Awaited<ReturnType<typeof planOf>>

/** A smaller video, or why there is none. */
async function shrink(
  input: Input,
  given: Blob,
  { track, duration, seen, start, end, isCut }: Plan,
  onProgress?: (done: number) => void,
  signal?: AbortSignal,
): Promise<Blob | NonNullable<Transcoded['skip']>> {
  if (!(await canTranscodeVideo())) return 'unsupported'
  const { width, height } = seen
  const scale = Math.min(1, MAX_SHORT_SIDE / Math.min(width, height), MAX_LONG_SIDE / Math.max(width, height))
  const size = { width: even(width * scale), height: even(height * scale) }
  const bitrate = targetVideoBitrate(size.width, size.height)
  if (!isCut && scale === 1 && (given.size * 8) / duration < bitrate * HEADROOM) return 'already-small'

  const { BufferTarget, Conversion, Mp4OutputFormat, Output } = await import('mediabunny')
  const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: new BufferTarget() })
  const stop = new AbortController()
  const cancel = () => stop.abort()
  signal?.addEventListener('abort', cancel)
  let sound: Conversion | undefined
  try {
    const write = await writePictures(output, track, {
      seen,
      size,
      bitrate,
      start,
      end,
      onProgress: (done) => onProgress?.(Math.min(1, Math.max(0, done))),
      signal: stop.signal,
    })
    sound = await Conversion.init({
      input,
      output,
      composable: true,
      tracks: 'primary',
      video: { discard: true },
      audio: { bitrate: AUDIO_BITRATE },
      trim: { start, end },
      // Copied packets would bring along what lies just outside a cut.
      copy: end - start < duration ? false : undefined,
      showWarnings: false,
    })
    // A clip that would lose its sound on the way isn't the clip that was chosen.
    if (sound.discardedTracks.some(({ reason }) => !reason.startsWith('max_track') && reason !== 'discarded_by_user')) return 'failed'
    signal?.throwIfAborted()
    await output.start()
    await Promise.all([write(), sound.utilizedTracks.length > 0 && sound.execute()])
    await output.finalize()
    const { buffer } = output.target
    if (!buffer) return 'failed'
    return buffer.byteLength >= given.size && !isCut ? 'no-gain' : new Blob([buffer], { type: 'video/mp4' })
  } catch {
    stop.abort()
    await Promise.allSettled([sound?.cancel(), output.cancel()])
    return 'failed'
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
}
