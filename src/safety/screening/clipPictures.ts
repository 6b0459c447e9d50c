/** Large enough to look at a part of it too. The classifier takes 224 px. */
const SHORT_SIDE = 448

/** A clip that gives pictures of itself. */
export interface ClipPictures {
  /** In seconds; none when it isn't known. */
  duration: number
  /** The picture at a second, or a cheaper one that is at most `near` seconds older. */
  at: (second: number, near: number) => Promise<ImageBitmap>
  close: () => void
}

type Pen = OffscreenCanvasRenderingContext2D

/** Straight to a small picture: one of a 4K clip has 33 MB, and a phone would copy it several times. */
function drawSmall(width: number, height: number, draw: (pen: Pen, width: number, height: number) => void): ImageBitmap {
  const scale = Math.min(1, SHORT_SIDE / Math.min(width, height))
  const canvas = new OffscreenCanvas(Math.round(width * scale), Math.round(height * scale))
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  if (!pen) throw new Error('no 2d context')
  draw(pen, canvas.width, canvas.height)
  return canvas.transferToImageBitmap()
}

/** Decodes single pictures. Those that stand by themselves in the file need no others before them. */
export async function decodeClip(url: string): Promise<ClipPictures> {
  const { ALL_FORMATS, EncodedPacketSink, Input, UrlSource, VideoSampleSink } = await import('mediabunny')
  const input = new Input({ formats: ALL_FORMATS, source: new UrlSource(url) })
  try {
    const track = await input.getPrimaryVideoTrack()
    if (!track || !(await track.canDecode())) throw new Error('no decoder')
    const [packets, pictures] = [new EncodedPacketSink(track), new VideoSampleSink(track)]
    return {
      duration: await input.computeDuration(),
      at: async (second, near) => {
        const key = await packets.getKeyPacket(second, { metadataOnly: true })
        const sample = await pictures.getSample(key && second - key.timestamp <= near ? key.timestamp : second)
        if (!sample) throw new Error('no picture')
        try {
          return drawSmall(sample.displayWidth, sample.displayHeight, (pen, width, height) => sample.draw(pen, 0, 0, width, height))
        } finally {
          sample.close()
        }
      },
      close: () => input.dispose(),
    }
  } catch (error) {
    input.dispose()
    throw error
  }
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

/** The same through the page's player, for phones and formats that know nothing else. */
export async function playClip(url: string, signal: AbortSignal): Promise<ClipPictures> {
  const video = document.createElement('video')
  // Frees the decoder, of which a phone has few.
  const close = () => {
    video.removeAttribute('src')
    video.load()
  }
  Object.assign(video, { muted: true, playsInline: true, preload: 'auto', crossOrigin: 'anonymous' })
  const ready = next(video, 'loadeddata', signal)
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
      const sought = next(video, 'seeked', signal)
      video.currentTime = Math.min(Math.max(0, second), Math.max(0, video.duration - 0.05))
      await sought
      return drawSmall(video.videoWidth, video.videoHeight, (pen, width, height) => pen.drawImage(video, 0, 0, width, height))
    },
    close,
  }
}
