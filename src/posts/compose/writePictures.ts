import type { InputVideoTrack, Output, VideoSample } from 'mediabunny'
import type { Region } from '#/core/media/resizePhoto'

/** Colours are stored for pairs of pixels, so positions and sizes must be even. */
const roundToEven = (pixels: number) => 2 * Math.round(pixels / 2)
/** For positions. Rounded up, a region at the picture's edge would end beyond it, and couldn't be cut out. */
const floorToEven = (pixels: number) => 2 * Math.floor(Math.max(0, pixels) / 2)

/** Closer pictures are left out: every second one of 60 in a second. The encoder counts on 30, and would need twice the data. */
const SHORTEST_S = 1 / 45

interface Turned {
  rotation: number
  flip: boolean
}

/**
 * Converts a visible region to the picture as the camera has stored it. A rotated phone stores it sideways, and it is turned only for
 * display.
 */
export function toStoredRegion(
  { left, top, width, height }: Region,
  seen: { width: number; height: number },
  { rotation, flip }: Turned,
): Region {
  const x = flip ? seen.width - left - width : left
  const [right, bottom] = [seen.width - x - width, seen.height - top - height]
  const [at, wide] = { 0: [x, top], 90: [top, right], 180: [right, bottom], 270: [bottom, x] }[rotation]!.map(floorToEven) as [
    number,
    number,
  ]
  const turned = rotation % 180 !== 0
  return { left: at, top: wide, width: roundToEven(turned ? height : width), height: roundToEven(turned ? width : height) }
}

interface PictureOptions {
  /** The visible part to keep, in the orientation in which it is shown. */
  seen: Region
  size: { width: number; height: number }
  bitrate: number
  /** In seconds, like `end`. */
  start: number
  end: number
  onProgress: (done: number) => void
  signal: AbortSignal
}

/** Adds a clip's pictures to a file that hasn't been started. The returned function writes them. */
export async function writePictures(output: Output, track: InputVideoTrack, options: PictureOptions): Promise<() => Promise<void>> {
  const { seen, size, bitrate, start, end, onProgress, signal } = options
  const { VideoSample, VideoSampleSink, VideoSampleSource } = await import('mediabunny')
  const [rotation, flip] = [await track.getRotation(), await track.getFlip()]
  const whole = { width: await track.getDisplayWidth(), height: await track.getDisplayHeight() }
  const crop = toStoredRegion(seen, whole, { rotation, flip })
  const filmed = rotation % 180 ? { width: size.height, height: size.width } : size
  const square = (await track.getSquarePixelWidth()) === (await track.getCodedWidth())
  const isScaled = crop.width !== filmed.width || crop.height !== filmed.height

  const source = new VideoSampleSource({ codec: 'avc', bitrate, sizeChangeBehavior: 'passThrough' })
  output.addVideoTrack(source, { rotation, flip })

  /** A view of a part of the picture, which avoids a canvas. */
  function partOf(sample: VideoSample): VideoSample {
    const frame = sample.toVideoFrame()
    const { x = 0, y = 0 } = frame.visibleRect ?? {}
    const part = new VideoFrame(frame, { visibleRect: { x: x + crop.left, y: y + crop.top, width: crop.width, height: crop.height } })
    frame.close()
    return new VideoSample(part)
  }

  return async () => {
    let last = Number.NEGATIVE_INFINITY
    for await (const sample of new VideoSampleSink(track).samples(start, end)) {
      signal.throwIfAborted()
      const { timestamp, duration, format } = sample
      // One that stays is kept: screen recordings have pictures only when something changes.
      if (timestamp - last < SHORTEST_S && duration < SHORTEST_S) {
        sample.close()
        continue
      }
      last = timestamp
      sample.setRotation(0)
      sample.setFlip(false)
      // The same for all pictures of a clip, because a canvas changes how colours are stored, and the file declares that only once.
      const drawn = isScaled || !square || (format !== 'I420' && format !== 'NV12')
      const part = drawn ? await sample.transform({ crop, ...filmed, fit: 'fill' }) : partOf(sample)
      sample.close()
      const at = Math.max(start, timestamp)
      const until = Math.min(end, timestamp + duration)
      part.setTimestamp(at - start)
      part.setDuration(Math.max(0, until - at))
      try {
        // Waits while the encoder is busy, so that only a few pictures are in memory.
        await source.add(part)
      } finally {
        part.close()
      }
      onProgress((until - start) / (end - start))
    }
    source.close()
  }
}
