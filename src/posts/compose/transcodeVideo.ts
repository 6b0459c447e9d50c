import type { Conversion, Input } from 'mediabunny'
import { remuxVideo } from '#/core/media/remuxVideo'
import { clamp } from '#/lib/clamp'
import { loadOnce } from '#/lib/loadOnce'
import type { FrameCrop, FrameTrim } from '../post'
import { isWholePicture, visibleRegion } from './cut'
import { writePictures } from './writePictures'

const MAX_SHORT_SIDE = 1080
const MAX_LONG_SIDE = 1920
const REFERENCE_AREA = 1280 * 720
const REFERENCE_BITRATE = 2_000_000
const AUDIO_BITRATE = 128_000
/** If a video exceeds the target size by less than this factor, compressing it isn't worth the work. */
const HEADROOM = 1.25

/** Bits per second for a video with this picture size. */
export const targetVideoBitrate = (width: number, height: number): number =>
  Math.round(clamp(REFERENCE_BITRATE * ((width * height) / REFERENCE_AREA) ** 0.75, 800_000, 4_500_000))

const probe = loadOnce(async () => {
  if (typeof VideoEncoder === 'undefined' || typeof VideoDecoder === 'undefined') return false
  const { canEncodeVideo } = await import('mediabunny')
  return canEncodeVideo('avc', { width: 720, height: 1280, bitrate: REFERENCE_BITRATE })
})

/** Whether this phone can encode videos. Also false while the code for it can't be loaded. */
export const canTranscodeVideo = (): Promise<boolean> => probe().catch(() => false)

/** The visible part of a video. */
interface VideoCut {
  trim?: FrameTrim
  crop?: FrameCrop
  /** Width divided by height of the frame in which it is shown. Without it, the whole picture stays. */
  shape?: number
}

interface TranscodeOptions extends VideoCut {
  /** Removes the sound. */
  silent?: boolean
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
  /** Why the original pictures were kept. This is only possible if nothing had to be cut. */
  skip?: 'unsupported' | 'failed' | 'already-small' | 'no-gain'
}

/** This phone can't remove the hidden parts of a video. Nothing of the video may leave the phone. */
export class UncutError extends Error {}

/** Rounds to a size that every encoder accepts. */
const toEvenSize = (size: number) => Math.max(2, Math.round(size / 2) * 2)

async function openVideo(given: Blob): Promise<Input> {
  const { ALL_FORMATS, BlobSource, Input } = await import('mediabunny')
  return new Input({ formats: ALL_FORMATS, source: new BlobSource(given) })
}

/** The part of a video to keep, and whether anything has to be cut. Rejects if the video can't be read. */
async function planOf(input: Input, { trim, crop, shape }: VideoCut) {
  const track = await input.getPrimaryVideoTrack()
  if (!track) throw new UncutError('no pictures')
  const [width, height, duration] = [await track.getDisplayWidth(), await track.getDisplayHeight(), await input.computeDuration()]
  if (!(duration > 0 && Number.isFinite(duration) && width > 0 && height > 0)) throw new UncutError('no size')
  const seen = visibleRegion(width, height, shape ?? width / height, crop)
  const isCropped = !isWholePicture(seen, width, height)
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

/** Whether this phone can publish a video as it is shown. Without an encoder it can only publish whole ones. */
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
 * Removes the hidden parts of a video and makes it small enough to send, with the phone's own codecs. The result is always a new file
 * without metadata, which would reveal where and with what it was filmed. Rejects with `UncutError` if hidden parts would remain.
 */
export async function transcodeVideo(given: Blob, { silent, onProgress, signal, ...cut }: TranscodeOptions = {}): Promise<Transcoded> {
  const startedAt = performance.now()
  const input = await openVideo(given)
  const toResult = (blob: Blob, skip?: Transcoded['skip']): Transcoded => ({
    blob,
    before: given.size,
    after: blob.size,
    ms: Math.round(performance.now() - startedAt),
    ...(skip && { skip }),
  })
  try {
    const plan = await planOf(input, cut)
    const shrink = () => shrinkVideo(input, given, { ...plan, silent }, onProgress, signal)
    let small = await shrink()
    // The phone may have taken the encoder away. Without another try, the original would be sent, which may be ten times as large.
    if (small === 'failed' && !signal?.aborted) small = await shrink()
    signal?.throwIfAborted()
    if (typeof small !== 'string') return toResult(small)
    if (plan.isCut) throw new UncutError(small)
    return toResult(await remuxVideo(input, { silent, signal }), small)
  } catch (error) {
    signal?.throwIfAborted()
    throw error instanceof UncutError ? error : new UncutError(String(error))
  } finally {
    input.dispose()
  }
}

type Plan = Awaited<ReturnType<typeof planOf>> & Pick<TranscodeOptions, 'silent'>

/** Returns a smaller video, or the reason why there is none. */
async function shrinkVideo(
  input: Input,
  given: Blob,
  { track, duration, seen, start, end, isCut, silent }: Plan,
  onProgress?: (done: number) => void,
  signal?: AbortSignal,
): Promise<Blob | NonNullable<Transcoded['skip']>> {
  if (!(await canTranscodeVideo())) return 'unsupported'
  const { width, height } = seen
  const scale = Math.min(1, MAX_SHORT_SIDE / Math.min(width, height), MAX_LONG_SIDE / Math.max(width, height))
  const size = { width: toEvenSize(width * scale), height: toEvenSize(height * scale) }
  const bitrate = targetVideoBitrate(size.width, size.height)
  // Some phones can't play other formats.
  const mayStay = !isCut && (await track.getCodec()) === 'avc'
  if (mayStay && scale === 1 && (given.size * 8) / duration < bitrate * HEADROOM) return 'already-small'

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
      onProgress: (done) => onProgress?.(clamp(done, 0, 1)),
      signal: stop.signal,
    })
    sound = await Conversion.init({
      input,
      output,
      composable: true,
      tracks: 'primary',
      video: { discard: true },
      audio: { discard: silent, bitrate: AUDIO_BITRATE },
      trim: { start, end },
      // Copied packets would contain what lies just outside the cut.
      copy: end - start < duration ? false : undefined,
      showWarnings: false,
    })
    // Fails instead of publishing a clip that has lost its sound.
    if (sound.discardedTracks.some(({ reason }) => !reason.startsWith('max_track') && reason !== 'discarded_by_user')) return 'failed'
    signal?.throwIfAborted()
    await output.start()
    await Promise.all([write(), sound.utilizedTracks.length > 0 && sound.execute()])
    await output.finalize()
    const { buffer } = output.target
    if (!buffer) return 'failed'
    return buffer.byteLength >= given.size && mayStay ? 'no-gain' : new Blob([buffer], { type: 'video/mp4' })
  } catch {
    stop.abort()
    await Promise.allSettled([sound?.cancel(), output.cancel()])
    return 'failed'
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
}
