/*
 * Makes pictures and videos for tests by drawing on a canvas and encoding the result in the
 * browser. A `Draw` function takes the size from its pen's canvas, so the same drawing fits a
 * photo or a clip of any size. Both clip builders follow one order: add the tracks, start the
 * output, draw and add a frame every quarter second, finalize, then read the buffer. One returns
 * an object URL of a WebM video, the other an MP4 `File` with optional rotation, sound and place.
 */
import { AudioBufferSource, BufferTarget, CanvasSource, Mp4OutputFormat, Output, QUALITY_LOW, WebMOutputFormat } from 'mediabunny'

type Draw = (pen: CanvasRenderingContext2D, t: number) => void

function canvasOf(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  return canvas
}

/** A hill below a sky, with a sun that moves as `t` goes from 0 to 1. */
export const landscape: Draw = (pen, t) => {
  const { width, height } = pen.canvas
  const sky = pen.createLinearGradient(0, 0, 0, height)
  sky.addColorStop(0, '#2b6cb0')
  sky.addColorStop(1, '#fbd38d')
  pen.fillStyle = sky
  pen.fillRect(0, 0, width, height)
  pen.fillStyle = '#fff3c4'
  pen.beginPath()
  // The end angle 7 is more than a full turn (about 6.28), so the circle closes.
  pen.arc(width * t, height * 0.3, height * 0.08, 0, 7)
  pen.fill()
  pen.fillStyle = '#22543d'
  pen.beginPath()
  // The centre lies below the picture, so only the top of the ellipse shows: it peaks at 1.1 - 0.5
  // = 0.6 of the height.
  pen.ellipse(width * 0.5, height * 1.1, width * 0.8, height * 0.5, 0, 0, 7)
  pen.fill()
}

/**
 * Relies on the default `fillStyle` of a new context, which is black. After another drawing on the
 * same pen, it would fill with that one's last colour.
 */
export const black: Draw = (pen) => pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)

export function drawnPhoto(width: number, height: number): string {
  const canvas = canvasOf(width, height)
  landscape(canvas.getContext('2d')!, 0.3)
  return canvas.toDataURL('image/jpeg')
}

/** The address of a video with this length in seconds. */
export async function drawnClip(seconds: number, draw = landscape): Promise<string> {
  const canvas = canvasOf(320, 240)
  const pen = canvas.getContext('2d')!
  const output = new Output({ format: new WebMOutputFormat(), target: new BufferTarget() })
  const source = new CanvasSource(canvas, { codec: 'vp8', bitrate: QUALITY_LOW })
  output.addVideoTrack(source, { frameRate: 4 })
  await output.start()
  // `t / seconds` stays below 1: one second gives frames at 0, 0.25, 0.5 and 0.75. A length
  // between quarters gets one more frame, so 1.1 gives five.
  for (let t = 0; t < seconds; t += 0.25) {
    draw(pen, t / seconds)
    await source.add(t, 0.25)
  }
  // The target's buffer is null until this has finished.
  await output.finalize()
  return URL.createObjectURL(new Blob([output.target.buffer!], { type: 'video/webm' }))
}

/** Four colours that show a picture's orientation. */
export const quarters: Draw = (pen) => {
  const [width, height] = [pen.canvas.width / 2, pen.canvas.height / 2]
  // Red is top left, green top right, blue bottom left and yellow bottom right: index 2 gives
  // column 0, row 1.
  for (const [at, color] of ['#f00', '#0f0', '#00f', '#ff0'].entries()) {
    pen.fillStyle = color
    pen.fillRect((at % 2) * width, Math.floor(at / 2) * height, width, height)
  }
}

interface FilmedClip {
  width?: number
  height?: number
  seconds?: number
  /** How the phone was held. */
  rotation?: 0 | 90 | 180 | 270
  draw?: Draw
  /** Returns its samples, 48,000 per second. Without it, the video is silent. */
  sound?: (at: number) => number
  /** The place of recording, in the format that phones use. */
  place?: string
}

/** A video like one from a phone's camera. */
export async function filmedClip({ width = 320, height = 240, seconds = 1, rotation, draw = quarters, sound, place }: FilmedClip) {
  const canvas = canvasOf(width, height)
  const pen = canvas.getContext('2d')!
  const output = new Output({ format: new Mp4OutputFormat({ metadataFormat: 'udta' }), target: new BufferTarget() })
  const source = new CanvasSource(canvas, { codec: 'avc', bitrate: QUALITY_LOW })
  // The rotation is only stored with the track and the frames are encoded as drawn, so 320 × 240
  // with 90 is shown as 240 × 320.
  output.addVideoTrack(source, { frameRate: 4, rotation })
  const samples = new AudioBuffer({ length: seconds * 48_000, sampleRate: 48_000 })
  if (sound)
    samples.copyToChannel(
      Float32Array.from({ length: samples.length }, (_, at) => sound(at)),
      0,
    )
  const audioSource = new AudioBufferSource({ codec: 'opus', bitrate: QUALITY_LOW })
  // An audio track is added only if there is sound, so that a silent clip has none at all. Tracks
  // and tags must be set before the output starts.
  if (sound) output.addAudioTrack(audioSource)
  if (place) output.setMetadataTags({ raw: { '©xyz': place } })
  await output.start()
  if (sound) await audioSource.add(samples)
  for (let t = 0; t < seconds; t += 0.25) {
    draw(pen, t / seconds)
    await source.add(t, 0.25)
  }
  await output.finalize()
  return new File([output.target.buffer!], 'clip.mp4', { type: 'video/mp4' })
}
