import type { VideoSample } from 'mediabunny'
import { clamp } from '#/lib/clamp'
import { fileOfUrl } from './videoFiles'

interface Size {
  width: number
  height: number
}

interface OpenOptions {
  signal?: AbortSignal
  /** Size of the frames, computed from the video's size. */
  fitSize: (width: number, height: number) => Size
}

/** A video from which single frames can be taken. */
export interface ClipPictures {
  /** In seconds; NaN or Infinity if unknown. */
  duration: number
  /** The frame at a time in seconds, or a cheaper one that is at most `near` seconds earlier. */
  at: (second: number, near: number) => Promise<ImageBitmap>
  close: () => void
}

type Pen = OffscreenCanvasRenderingContext2D

/** Draws directly into a small canvas. A full 4K frame has 33 MB, and a phone would copy it several times. */
function drawSmall({ width, height }: Size, draw: (pen: Pen, width: number, height: number) => void): ImageBitmap {
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (!pen) throw new Error('no 2d context')
  draw(pen, width, height)
  return canvas.transferToImageBitmap()
}

/**
 * Shrinks decoded frames by whole factors, by averaging their bytes. Drawing 4K frames instead would leave 33 MB each in the page's cache,
 * up to half a gigabyte.
 */
async function makeAverager() {
  const { VideoSample } = await import('mediabunny')
  let bytes = new Uint8Array()
  return async (sample: VideoSample, by: number): Promise<VideoSample> => {
    const { visibleRect, timestamp, rotation, flip } = sample
    const row = 4 * visibleRect.width
    const needed = sample.allocationSize({ format: 'RGBA' })
    // Older browsers can't convert frames to RGB.
    if (needed !== row * visibleRect.height) throw new Error('no colours')
    if (bytes.length !== needed) bytes = new Uint8Array(needed)
    await sample.copyTo(bytes, { format: 'RGBA' })
    const [codedWidth, codedHeight] = [Math.floor(visibleRect.width / by), Math.floor(visibleRect.height / by)]
    const small = new Uint8Array(4 * codedWidth * codedHeight).fill(255)
    for (let to = 0, y = 0; y < codedHeight; y++) {
      for (let x = 0; x < codedWidth; x++, to += 4) {
        let [red, green, blue] = [0, 0, 0]
        for (let line = 0; line < by; line++) {
          const from = (y * by + line) * row + 4 * x * by
          for (let at = from; at < from + 4 * by; at += 4) {
            red += bytes[at]!
            green += bytes[at + 1]!
            blue += bytes[at + 2]!
          }
        }
        small[to] = red / by / by
        small[to + 1] = green / by / by
        small[to + 2] = blue / by / by
      }
    }
    return new VideoSample(small, { format: 'RGBA', codedWidth, codedHeight, timestamp, rotation, flip })
  }
}

/** Decodes single frames. A keyframe needs no other frames. */
export async function decodeClip(url: string, { fitSize }: OpenOptions): Promise<ClipPictures> {
  const { ALL_FORMATS, BlobSource, EncodedPacketSink, Input, VideoSampleSink } = await import('mediabunny')
  // Reads the file itself. Reading a large video through its address takes hundreds of megabytes and three times as long.
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(await fileOfUrl(url)) })
  try {
    const track = await input.getPrimaryVideoTrack()
    if (!track || !(await track.canDecode())) throw new Error('no decoder')
    const [packets, pictures] = [new EncodedPacketSink(track), new VideoSampleSink(track)]
    const average = await makeAverager()
    return {
      duration: await input.computeDuration(),
      at: async (second, near) => {
        const key = await packets.getKeyPacket(second, { metadataOnly: true })
        const sample = await pictures.getSample(key && second - key.timestamp <= near ? key.timestamp : second)
        if (!sample) throw new Error('no picture')
        let small: VideoSample | null = null
        try {
          const size = fitSize(sample.displayWidth, sample.displayHeight)
          const by = Math.floor(Math.min(sample.displayWidth / size.width, sample.displayHeight / size.height))
          if (by > 1) small = await average(sample, by).catch(() => null)
          return drawSmall(size, (pen, width, height) => (small ?? sample).draw(pen, 0, 0, width, height))
        } finally {
          sample.close()
          small?.close()
        }
      },
      close: () => input.dispose(),
    }
  } catch (error) {
    input.dispose()
    throw error
  }
}

/** The browser's player can't read the video. */
export class DamagedClipError extends Error {}

/** Resolves with the event. Rejects if the video can't be read, or if it is aborted. */
function waitForVideoEvent(video: HTMLVideoElement, event: 'loadeddata' | 'seeked', signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const rejectEvent = () => reject(new DamagedClipError(event === 'seeked' ? 'seek failed' : 'decode failed'))
    video.addEventListener(event, () => resolve(), { once: true, signal })
    video.addEventListener('error', rejectEvent, { once: true, signal })
    signal.addEventListener('abort', rejectEvent, { once: true })
    if (signal.aborted) rejectEvent()
  })
}

/** The same with a video element, for phones and formats without a decoder API. */
export async function playClip(url: string, { signal = new AbortController().signal, fitSize }: OpenOptions): Promise<ClipPictures> {
  const video = document.createElement('video')
  // Frees the decoder. A phone has only a few.
  const close = () => {
    video.removeAttribute('src')
    video.load()
  }
  Object.assign(video, { muted: true, playsInline: true, preload: 'auto', crossOrigin: 'anonymous' })
  const ready = waitForVideoEvent(video, 'loadeddata', signal)
  video.src = url
  try {
    await ready
  } catch (error) {
    close()
    throw error
  }
  return {
    duration: video.duration,
    at: async (second) => {
      const sought = waitForVideoEvent(video, 'seeked', signal)
      video.currentTime = clamp(second, 0, Math.max(0, video.duration - 0.05))
      await sought
      return drawSmall(fitSize(video.videoWidth, video.videoHeight), (pen, width, height) => pen.drawImage(video, 0, 0, width, height))
    },
    close,
  }
}
