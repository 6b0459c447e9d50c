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

interface TranscodeOptions {
  trim?: FrameTrim
  crop?: FrameCrop
  /** Width to height of the frame in which the crop was made. Without it the whole picture stays. */
  shape?: number
  /** From 0 to 1. */
  onProgress?: (done: number) => void
  signal?: AbortSignal
}

export interface Transcoded {
  blob: Blob
  /** In bytes. */
  before: number
  after: number
  ms: number
  /** Why the blob is the one that was given: nothing has been cut from it. */
  skip?: 'unsupported' | 'failed' | 'already-small' | 'no-gain'
}

/** Rounded to what every encoder takes. */
const even = (size: number) => Math.max(2, Math.round(size / 2) * 2)

/** Cuts a video and makes it small enough to send, on the phone's own codecs. Never fails: see `skip`. */
export async function transcodeVideo(given: Blob, options: TranscodeOptions = {}): Promise<Transcoded> {
  const { trim, crop, shape, onProgress, signal } = options
  const before = given.size
  const startedAt = performance.now()
  const skipped = (skip: Transcoded['skip'], ms = 0): Transcoded => ({ blob: given, before, after: before, ms, skip })
  if (!(await canTranscodeVideo())) return skipped('unsupported')

  const { ALL_FORMATS, BlobSource, BufferTarget, Conversion, Input, Mp4OutputFormat, Output } = await import('mediabunny')
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(given) })
  try {
    const track = await input.getPrimaryVideoTrack()
    if (!track) return skipped('failed')
    const [fullWidth, fullHeight, duration] = [await track.getDisplayWidth(), await track.getDisplayHeight(), await input.computeDuration()]
    if (!(duration > 0 && Number.isFinite(duration) && fullWidth > 0 && fullHeight > 0)) return skipped('failed')

    const seen = seenRegion(fullWidth, fullHeight, shape ?? fullWidth / fullHeight, crop)
    const cropped = !isWhole(seen, fullWidth, fullHeight)
    const { width, height } = cropped ? seen : { width: fullWidth, height: fullHeight }
    const scale = Math.min(1, MAX_SHORT_SIDE / Math.min(width, height), MAX_LONG_SIDE / Math.max(width, height))
    const size = { width: even(width * scale), height: even(height * scale) }
    const bitrate = targetVideoBitrate(size.width, size.height)
    const isCut = cropped || !!trim
    if (!isCut && scale === 1 && (before * 8) / duration < bitrate * HEADROOM) return skipped('already-small')

    const [start, end] = [trim?.start ?? 0, Math.min(duration, trim?.end ?? duration)]
    // Without tags: where it was filmed, and with what, is nobody's business.
    const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: new BufferTarget() })
    const stop = new AbortController()
    const write = await writePictures(output, track, {
      seen,
      size,
      bitrate,
      start,
      end,
      onProgress: (done) => onProgress?.(Math.min(1, Math.max(0, done))),
      signal: stop.signal,
    })
    const sound = await Conversion.init({
      input,
      output,
      composable: true,
      tracks: 'primary',
      video: { discard: true },
      audio: { bitrate: AUDIO_BITRATE },
      trim: { start, end },
      // Copied packets would bring along what lies just outside a cut.
      copy: trim ? false : undefined,
      showWarnings: false,
    })
    // A clip that would lose its sound on the way isn't the clip that was chosen.
    if (sound.discardedTracks.some(({ reason }) => !reason.startsWith('max_track') && reason !== 'discarded_by_user')) {
      return skipped('failed')
    }
    const cancel = () => stop.abort()
    signal?.addEventListener('abort', cancel)
    try {
      if (signal?.aborted) return skipped('failed')
      await output.start()
      await Promise.all([write(), sound.utilizedTracks.length > 0 && sound.execute()])
      await output.finalize()
    } catch (error) {
      stop.abort()
      await Promise.allSettled([sound.cancel(), output.cancel()])
      throw error
    } finally {
      signal?.removeEventListener('abort', cancel)
    }
    const { buffer } = output.target
    if (!buffer) return skipped('failed')
    const ms = Math.round(performance.now() - startedAt)
    const blob = new Blob([buffer], { type: 'video/mp4' })
    return blob.size >= before && !isCut ? skipped('no-gain', ms) : { blob, before, after: blob.size, ms }
  } catch {
    return skipped('failed')
  } finally {
    input.dispose()
  }
}
